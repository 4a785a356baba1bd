/*
 * Runs a built program as a child process from a private folder, where real directories and
 * symlinked files mirror "resources" under the current directory. The constructor builds the
 * folder, run() goes through the shell and returns the exit code with both output streams, and the
 * destructor deletes everything. A test may replace or delete a linked file, but writing through
 * the link changes the original.
 */
#pragma once

#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>

/// A program of this build in a folder of its own, with resources that a test may spoil.
class ProgramCopy {
public:
    using Path = std::filesystem::path;

    explicit ProgramCopy(const std::string& program) : program(folder / program) {
        std::filesystem::create_directories(folder);
        // A hard link leads /proc/self/exe to this folder, where a symlink would resolve to the
        // original.
        std::filesystem::create_hard_link(folder.parent_path() / program, this->program);
        for (auto& entry : std::filesystem::recursive_directory_iterator("resources"))
            if (entry.is_directory()) std::filesystem::create_directories(folder / entry.path());
            else std::filesystem::create_symlink(std::filesystem::absolute(entry.path()), folder / entry.path());
    }
    ~ProgramCopy() { std::filesystem::remove_all(folder); }
    ProgramCopy(const ProgramCopy&) = delete;

    struct Outcome {
        int code;
        std::string said;
    };
    /// Runs it to its end. `environment` is what `env` understands: "-u DISPLAY SDL_AUDIODRIVER=dummy".
    Outcome run(const std::string& arguments, const std::string& environment = "") const {
        const Path said = folder / "said";
        std::ostringstream command;  // quotes paths
        command << "env " << environment << " " << program << " " << arguments << " >" << said << " 2>&1";
        const int status = std::system(command.str().c_str());
        return {WIFEXITED(status) ? WEXITSTATUS(status) : -1, contentOf(said)};
    }

    static std::string contentOf(const Path& file) {
        std::ifstream in(file, std::ios::binary);
        return {std::istreambuf_iterator<char>(in), {}};
    }

    // Must stay declared before `program`, whose initialiser uses it. The process id separates
    // parallel test processes, but two copies alive in one process would share the folder.
    const Path folder =
        std::filesystem::read_symlink("/proc/self/exe").parent_path() / ("program_copy_" + std::to_string(getpid()));

private:
    const Path program;
};

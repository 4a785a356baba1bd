/*
 * Walks the built-in list of names and sizes and stops at the first file that cannot be found or
 * differs in size.
 */
#include "whole_resources.h"

#include <stdexcept>

#include "engine/files/resources.h"
#include "foundation/constants.h"

static constexpr struct {
    const char* name;
    uintmax_t size;
} files[]{
#include "resource_list.h"  // written by every build
};

void requireWholeResources() {
    for (auto& [name, size] : files) {
        const std::filesystem::path file = resources::find(name);
        // This comes first because file_size would throw an error of its own here.
        if (file.empty()) throw std::runtime_error(std::string(name) + " is missing");
        // Developers edit them as they go.
        if (!Constants::isEditorOrDebug && std::filesystem::file_size(file) != size)
            throw std::runtime_error(std::string(name) + " is damaged");
    }
}

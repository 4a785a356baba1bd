/*
 * Gives the version text, with the commit in brackets when there is one.
 */
#include "foundation/build_version.h"

#include "foundation/build_commit.h"

const char* const BuildVersion::number = ORVIK_VERSION;

std::string BuildVersion::withCommit() {
    const std::string commit = buildCommit;
    return commit.empty() ? number : number + (" (" + commit + ")");
}

#pragma once

#include <string>

/// Which version of the game this is.
namespace BuildVersion {

/// "0.1.0", as the build has it.
extern const char* const number;
/// With the commit that it was built from, "0.1.0 (1ef5052)".
std::string withCommit();

}  // namespace BuildVersion

#pragma once

#include <string>
#include <vector>

/// For messages about a name that does not exist: ", but there is 'colour'" when one of these is nearly the same, else
/// "".
std::string nearest(const std::string& wrong, const std::vector<std::string>& names);

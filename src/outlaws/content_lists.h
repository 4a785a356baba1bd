#pragma once

#include <string>
#include <vector>

/// The lists among the resources from which generated battles are drawn.
namespace ContentLists {

/// The paths of the data files in a folder, without their ending. Throws when there is no such folder.
std::vector<std::string> paths(const std::string& folder);
/// The entries of a text in Defaults/Outlaws, where commas stand between them. Line breaks do not count; spaces do.
std::vector<std::string> entries(const std::string& name);

}  // namespace ContentLists

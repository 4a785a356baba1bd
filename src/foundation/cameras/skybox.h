#pragma once

#include <string>

#include "engine/base/owner.h"

/// Shows a sky of the resources, "Skyboxes/Nebula_01_Cubemap", as long as the owner lives and nobody after him asks for
/// another. When there is none of that path, a warning says so and the sky stays.
void setSky(const Owner& owner, const std::string& path);

#pragma once

#include <string>

class Drawing;

/// Shows a sky of the resources, "Skyboxes/Nebula_01_Cubemap". When there is none of that path, a warning says so and
/// the sky stays.
void setSky(Drawing& drawing, const std::string& path);

#pragma once

#include "engine/models/model.h"

/// Reads the content of a binary glTF file. Such files are right-handed and in metres; a model is left-handed and in
/// units of the game. What is wrong throws and names `place`.
Model readGltf(const std::string& content, const std::string& place);

#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/models/model.h"

/// All models, read from resources/Models when they are first asked for by the name of their file, "player_orca". They
/// stay.
class Models {
public:
    Models();
    ~Models();

    /// Throws and names it when there is no such model, or when its file is wrong.
    const Model& get(const std::string& name);
    /// The names of all models, without those for far eyes.
    static std::vector<std::string> names();

private:
    const Model* load(const std::string& name);

    std::map<std::string, std::unique_ptr<Model>> loaded;
    int count = 0;
};

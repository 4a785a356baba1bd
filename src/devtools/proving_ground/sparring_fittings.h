#pragma once

#include <map>

#include "engine/scene/component.h"

/// What a ship carries at the named places of its model: guns on the mounts, flames at the nozzles, its lamp. So the file of
/// a ship names its model and its guns, and the model says where they go:
///
///     "ModelRenderer": { "model": "player_orca" },
///     "SparringFittings": { "templates": { "turret": ["cannon", "gatling"], "engine": ["flame"] } }
///
/// Each becomes a child of the ship, named after its place, in the ship's paint. A list that is shorter than the places
/// begins again.
class SparringFittings : public Component {
public:
    /// For the places "turret_1", "turret_2", … the list is named "turret".
    std::map<std::string, std::vector<std::string>> templates;

    void fields(Fields& f) override;
    void onCreate() override;
};

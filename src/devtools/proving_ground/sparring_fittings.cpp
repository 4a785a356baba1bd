/*
 * Fits out a ship when it is created: for each kind of part it goes through the numbered places of
 * the hull's model and puts a copy of a template there.
 */
#include "devtools/proving_ground/sparring_fittings.h"

#include "engine/drawing/model_renderer.h"
#include "engine/models/model.h"
#include "engine/scene/scene.h"

static const RegisterComponent<SparringFittings> registered;

void SparringFittings::fields(Fields& f) { f("templates", templates); }

void SparringFittings::onCreate() {
    auto& hull = require<ModelRenderer>();
    const Model& model = hull.shape();
    for (auto& [kind, list] : templates) {
        size_t next = 0;
        for (int place : model.numbered(kind + "_")) {
            const Model::Node& node = model.nodes[size_t(place)];
            // With two templates and three places, next gives 0, 1, 0. The part stays inactive
            // until its name, scale and paint are set.
            SceneObject& part = scene().instantiate(
                list[next++ % list.size()],
                {.position = node.inModel.position, .rotation = node.inModel.rotation, .parent = &object(), .active = false});
            part.name = node.name;
            part.transform.setLocalScale(node.inModel.scale);
            if (auto* shape = part.get<ModelRenderer>()) shape->materials = hull.model;
            part.setActive(true);
        }
    }
}

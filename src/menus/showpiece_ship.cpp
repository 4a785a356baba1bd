#include "engine/drawing/model_renderer.h"
#include "engine/models/model.h"
#include "engine/scene/scene.h"
#include "foundation/constants.h"
#include "foundation/records/ship.h"

/// Makes the model beside it a ship under way, for scenes without a battle: flames at its nozzles, and on its mounts
/// the guns that it comes with.
class ShowpieceShip : public Component {
public:
    /// The template of a flame.
    std::string flame;

    void fields(Fields& f) override { f("flame", flame); }
    void onCreate() override {
        auto& hull = require<ModelRenderer>();
        const Model& model = hull.shape();
        for (int nozzle : model.numbered("engine_")) fasten(scene().instantiate(flame), model, nozzle);
        const Ship* record = Ship::named(hull.model);
        std::vector<int> mounts = model.numbered("turret_");
        for (size_t i = 0; record && i < std::min(mounts.size(), record->turretLoadout.size()); ++i) {
            if (record->turretLoadout[i].prefabName.empty()) continue;
            auto& gun = fasten(scene().create("gun"), model, mounts[i]).add<ModelRenderer>();
            gun.model = Constants::withoutPrefix(record->turretLoadout[i].prefabName);
            gun.materials = hull.model;
        }
    }

private:
    SceneObject& fasten(SceneObject& part, const Model& model, int node) {
        const Pose& place = model.nodes[size_t(node)].inModel;
        part.setParent(&object(), Space::Local);
        part.transform.setLocalPosition(place.position);
        part.transform.setLocalRotation(place.rotation);
        part.transform.setLocalScale(place.scale);
        return part;
    }
};
static const RegisterComponent<ShowpieceShip> registered;

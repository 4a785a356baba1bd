#include "engine/drawing/model_renderer.h"
#include "engine/math/random.h"
#include "engine/scene/scene.h"

/// Strews props about its object, differently in each battle: rocks under the ice, the pieces around a wreck. They are
/// only seen: nothing touches them, and they cost no time while they are out of the picture.
class SceneryScatter : public Component {
public:
    std::vector<std::string> models;
    int count = 100;
    /// The props lie in a ring between these distances from the middle, and between these heights. Each pair is least
    /// and most.
    Vector2 distance{0, 500}, height{-80, -30};
    /// How large the props are, least and most. Large ones are rare, and lie deep.
    Vector2 size{1, 1};
    /// How far each prop may lean, in degrees: at 180 they tumble freely.
    float lean = 180;
    /// Multiplies the props' own colours.
    Colour colour;
    /// How brightly the lamps of the props shine. Most are dead.
    float lamps = 0;

    void fields(Fields& f) override {
        f("models", models);
        f("count", count);
        f("distance", distance);
        f("height", height);
        f("size", size);
        f("lean", lean);
        f("colour", colour);
        f("lamps", lamps);
    }
    void onCreate() override {
        for (int i = 0; i < count; ++i) strew();
    }

private:
    void strew() {
        float bulk = std::pow(Random::real(0, 1), 3.f), depth = Random::real(bulk, 1);
        Vector2 place = Random::onCircle(std::sqrt(Random::real(distance.x * distance.x, distance.y * distance.y)));
        Vector3 angles{Random::real(-lean, lean), Random::real(0, 360), Random::real(-lean, lean)};
        SceneObject& prop =
            scene().create("prop", {.position = {place.x, std::lerp(height.y, height.x, depth), place.y},
                                    .rotation = fromAngles(angles),
                                    .parent = &object()});
        prop.transform.setLocalScale(Vector3(std::lerp(size.x, size.y, bulk)));
        auto& look = prop.add<ModelRenderer>();
        look.model = Random::pick(models);
        look.colour = colour;
        look.engines = look.windows = 0;
        look.lamps = lamps;
    }
};
static const RegisterComponent<SceneryScatter> registered;

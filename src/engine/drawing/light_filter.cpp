#include "engine/drawing/drawable.h"
#include "engine/drawing/painters/frame.h"

/// Tints or dims the light that the sky sheds on all things. The sky itself looks the same. Several work together.
class LightFilter : public Drawable {
public:
    /// Factors for red, green and blue: of the sun, and of the light from all around.
    Vector3 sun{1}, ambient{1};

    void fields(Fields& f) override {
        f("sun", sun);
        f("ambient", ambient);
    }
    Bounds bounds() const override { return {}; }
    void draw(gfx::Frame& frame) const override {
        frame.sunFilter *= sun;
        frame.ambientFilter *= ambient;
    }
};
static const RegisterComponent<LightFilter> registered;

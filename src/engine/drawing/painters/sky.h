#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/data/value_type.h"
#include "engine/effects/graph.h"

namespace gfx {

NAMED_ENUM(CloudKind, Cloud, Strands, Film, Glass, Bubble, Cloth, Whale);
NAMED_ENUM(BodyKind, Gas, Rock, Haze, Land, Embers);

/// The sky of a place and the light that it sheds, from a file in resources/Skyboxes. The names are those of the data
/// and of the shader that paints it; art/skies.md tells what each does. Colours are written with their brightness.
/// Directions are azimuth and elevation in degrees: 0 is ahead, 90 to the right, up positive.
struct Sky {
    struct Stars {
        int count = 4000;
        float bright = 1, size = 1;
        fx::Colours colours;
        /// A share of them crowds around one place.
        Vector2 clusterAt;
        float clusterShare = 0, clusterSpread = 0.3f, clusterBright = 1;
        void fields(Fields& f);
    };
    struct Cloud {
        CloudKind kind{};
        fx::Colours colours;
        float amount = 0, scale = 2, seed = 0, from = 0.4f, power = 2, warp = 1.5f, stretch = 0, cover = 0;
        Vector2 at{0, 90};
        float band = 0, spot = 0;
        Vector3 form;
        void fields(Fields& f);
    };
    struct Dust {
        fx::Colours colour;
        float amount = 0, scale = 2, seed = 0, from = 0.5f, stretch = 0;
        Vector2 at{0, 90};
        void fields(Fields& f);
    };
    struct Sun {
        fx::Colours colour;
        float size = 0.8f, halo = 1, rays = 0;
        Vector2 at{0, 90};
        void fields(Fields& f);
    };
    struct Body {
        BodyKind kind{};
        fx::Colours colours, glow, airColour, cloudColour, ringColour;
        float size = 0, scale = 1, seed = 0, airHeight = 0, cloudAmount = 0, ringFrom = 0, ringTo = 0;
        Vector2 at, pole{0, 90};
        void fields(Fields& f);
    };
    /// What things under this sky get.
    struct Light {
        fx::Colours sun, ambient, rim, fog;
        Vector2 from{0, 90}, rimFrom;
        /// Metres until two thirds are fog; 0 is clear.
        float fogReach = 0;
        void fields(Fields& f);
    };
    static constexpr size_t mostClouds = 4, mostBodies = 3;

    /// Its title is the text "skybox_title_" and this.
    std::string key;
    fx::Colours space;
    Stars stars;
    std::vector<Cloud> clouds;
    Dust dust;
    Sun sun;
    std::vector<Body> bodies;
    /// The part that is drawn sharply: its direction and half its width. Without it, the first body.
    std::optional<Vector3> sight;
    Light light;
    /// Added to the full-screen looks.
    std::map<std::string, float> grade;
    void fields(Fields& f);
};

/// The sky of this path, without its ending. Throws when there is none, or when it is wrong.
Sky readSky(const std::string& path);
Vector3 skyDirection(Vector2 degrees);

}  // namespace gfx

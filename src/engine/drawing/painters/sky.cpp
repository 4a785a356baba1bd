/*
 * Loads a sky from JSON and turns its angles into directions. Each fields() lists a record's
 * members by name: fromJson() fills the records through these lists, and SkyPainter walks those of
 * the painted records to set uniforms, so there a name is both a key in the data and a name in the
 * shader.
 */
#include "engine/drawing/painters/sky.h"

#include <cmath>
#include <stdexcept>

#include "engine/data/json.h"
#include "engine/files/resources.h"

namespace gfx {

void Sky::Stars::fields(Fields& f) {
    f("count", count);
    f("bright", bright);
    f("size", size);
    f("colours", colours);
    f("clusterAt", clusterAt);
    f("clusterShare", clusterShare);
    f("clusterSpread", clusterSpread);
    f("clusterBright", clusterBright);
}

void Sky::Cloud::fields(Fields& f) {
    f("kind", kind);
    f("colours", colours);
    f("amount", amount);
    f("scale", scale);
    f("seed", seed);
    f("from", from);
    f("power", power);
    f("warp", warp);
    f("stretch", stretch);
    f("cover", cover);
    f("at", at);
    f("band", band);
    f("spot", spot);
    f("form", form);
}

void Sky::Dust::fields(Fields& f) {
    f("colour", colour);
    f("amount", amount);
    f("scale", scale);
    f("seed", seed);
    f("from", from);
    f("stretch", stretch);
    f("at", at);
}

void Sky::Sun::fields(Fields& f) {
    f("colour", colour);
    f("size", size);
    f("halo", halo);
    f("rays", rays);
    f("at", at);
}

void Sky::Body::fields(Fields& f) {
    f("kind", kind);
    f("colours", colours);
    f("glow", glow);
    f("airColour", airColour);
    f("cloudColour", cloudColour);
    f("ringColour", ringColour);
    f("size", size);
    f("scale", scale);
    f("seed", seed);
    f("airHeight", airHeight);
    f("cloudAmount", cloudAmount);
    f("ringFrom", ringFrom);
    f("ringTo", ringTo);
    f("at", at);
    f("pole", pole);
}

void Sky::Light::fields(Fields& f) {
    f("sun", sun);
    f("ambient", ambient);
    f("rim", rim);
    f("fog", fog);
    f("from", from);
    f("rimFrom", rimFrom);
    f("fogReach", fogReach);
}

void Sky::fields(Fields& f) {
    f("key", key);
    f("space", space);
    f("stars", stars);
    f("clouds", clouds);
    f("dust", dust);
    f("sun", sun);
    f("bodies", bodies);
    // Two angles and half the width, all in degrees; mainSight() falls back to the first body when
    // it is left out.
    f("sight", sight);
    f("light", light);
    f("grade", grade);
}

Sky readSky(const std::string& path) {
    std::string file = path + ".json";
    Sky sky = fromJson<Sky>(resources::require(file), file);
    // SkyPainter sets exactly mostClouds and mostBodies records and cuts a longer list, so what is
    // too much is refused here instead of vanishing.
    if (sky.clouds.size() > Sky::mostClouds || sky.bodies.size() > Sky::mostBodies)
        throw std::runtime_error(file + ": at most 4 clouds and 3 bodies");
    return sky;
}

Vector3 skyDirection(Vector2 degrees) {
    // Azimuth 90 with elevation 0 gives (1, 0, 0), and elevation 90 gives (0, 1, 0) whatever the
    // azimuth.
    Vector2 a = glm::radians(degrees);
    return {std::sin(a.x) * std::cos(a.y), std::sin(a.y), std::cos(a.x) * std::cos(a.y)};
}

}  // namespace gfx

/*
 * Sets the sky for an owner if its path has a .json resource, and otherwise only logs a warning.
 */
#include "foundation/cameras/skybox.h"

#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/files/resources.h"

void setSky(const Owner& owner, const std::string& path) {
    if (!resources::find(path + ".json").empty()) Engine::current().drawing.sky.set(owner, true, path);
    else logWarning("SkyboxController WARNING - invalid skybox material at " + path);
}

#include "foundation/cameras/skybox.h"

#include "engine/drawing/drawing.h"
#include "engine/files/resources.h"
#include "foundation/debug_utils.h"

void setSky(Drawing& drawing, const std::string& path) {
    if (!resources::find(path + ".json").empty()) drawing.sky = path;
    else DebugUtils::printWarning("SkyboxController WARNING - invalid skybox material at " + path);
}

#include "engine/application/application.h"
#include "engine/files/platform_files.h"
#include "engine/files/resources.h"
#include "foundation/constants.h"
#include "foundation/saves/io_service.h"
#include "foundation/startup/orvik_application.h"

/// Starts the game, or one scene of it, or shows it as on a phone: orvik --scene proving_ground --phone
int main(int count, char** words) {
    std::string scene = "MenuScene";
    for (int i = 1; i < count; ++i) {
        std::string word = words[i];
        if (word == "--scene" && i + 1 < count) scene = words[++i];
        if (word == "--phone") Constants::isForceDebugMobile = true;
    }
    IOService::setPersistentDataFolder(userFolder("Orvik"));
    Application application({.title = "Orvik"}, resources::templateFolders());
    OrvikApplication::BeforeSceneLoad(application.engine,
                                      {{"the first scene", [&] { application.engine.scenes.change(scene); }}});
    application.run();
}

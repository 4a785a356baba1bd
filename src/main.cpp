#include "engine/application/application.h"
#include "engine/files/platform_files.h"
#include "engine/files/resources.h"
#include "foundation/saves/io_service.h"
#include "foundation/startup/orvik_application.h"

/// Starts the game, or one scene of it: orvik --scene proving_ground
int main(int count, char** words) {
    std::string scene = "MenuScene";
    for (int i = 1; i + 1 < count; ++i)
        if (std::string(words[i]) == "--scene") scene = words[i + 1];
    IOService::setPersistentDataFolder(userFolder("Orvik"));
    Application application({.title = "Orvik"}, resources::templateFolders());
    OrvikApplication::BeforeSceneLoad(application.engine, {{"the first scene", [&] { application.engine.scenes.change(scene); }}});
    application.run();
}

#include "engine/application/application.h"
#include "engine/files/platform_files.h"
#include "foundation/saves/io_service.h"

int main(int, char**) {
    IOService::setPersistentDataFolder(userFolder("Orvik"));
    Application application({.title = "Orvik"});
    application.run();
}

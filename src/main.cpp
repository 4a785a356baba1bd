#include "engine/application/application.h"

int main(int, char**) {
    Application application({.title = "Orvik"});
    application.run();
}

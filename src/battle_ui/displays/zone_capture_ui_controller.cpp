/*
 * Registers the zone display as a component; its behaviour is inherited.
 */
#include "battle_ui/displays/zone_capture_ui_controller.h"

static const RegisterComponent<ZoneCaptureUIController> registered;

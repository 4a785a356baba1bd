#pragma once

class ShipController;

/// The flagship leaves the field behind: it lifts off and runs, the dust streams past, and the camera stays with it for
/// as long as the results are read.
void performPlayerEscape(ShipController& flagship);

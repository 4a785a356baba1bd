/*
 * Remembers whether storage may be used: true from the start except on Android, then whatever the
 * last request gave.
 */
#include "foundation/network/permissions_service.h"

#include "engine/application/device.h"
#include "foundation/constants.h"

static bool granted = !Constants::isAndroid;

bool PermissionsService::hasAndroidExternalStoragePermission() { return granted; }

void PermissionsService::requestAndroidPermission(const std::function<void(bool)>& onRequest) {
    // Both must be granted; after a refusal of the first, the second isn't asked for.
    granted = device::requestPermission("android.permission.WRITE_EXTERNAL_STORAGE") &&
              device::requestPermission("android.permission.READ_EXTERNAL_STORAGE");
    if (onRequest) onRequest(granted);
}

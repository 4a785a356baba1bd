#pragma once

#include <functional>

/// Some phones let a program write to the player's pictures only when the player allows it.
class PermissionsService {
public:
    static bool hasAndroidExternalStoragePermission();
    /// Asks the player if need be, and tells the answer in any case.
    static void requestAndroidPermission(const std::function<void(bool isGranted)>& onRequest);
};

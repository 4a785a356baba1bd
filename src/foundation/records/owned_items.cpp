#include "foundation/records/owned_items.h"

#include <random>

/// The identity does not come from the generator of the rules: a battle that is seeded again must not give an item the
/// identity of another.
std::string newItemId() {
    static std::random_device chance;
    std::string id = "xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx";
    for (char& c : id) {
        if (c == 'x') c = "0123456789abcdef"[chance() % 16];
        if (c == 'y') c = "89ab"[chance() % 4];
    }
    return id;
}

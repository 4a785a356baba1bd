#pragma once

#include "engine/base/owner.h"

/// For as long as one of these lives, neither the flagship nor any enemy who is there by now fires or flies. Who begins
/// with a story in their sight has his battle after it, and not during it.
class Truce : public Scope {
public:
    Truce();
};

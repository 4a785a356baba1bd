#pragma once

class btCollisionDispatcher;

/// Lets Bullet ask a Hull itself where a sphere touches it: missiles, blasts and rocks against ships. Bullet's own way
/// for any two convex shapes takes ten times as long when one lies deep in the other.
void teachSphereOnHull(btCollisionDispatcher& dispatcher);

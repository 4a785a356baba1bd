/*
 * Keeps Bullet's world in line with the colliders and bodies of the scene, steps it, and turns its
 * contacts into enter, stay and exit calls. Colliders reach Bullet through a Solid: that of their
 * body if it has one, or else one of their own. The settle methods put this right after a change
 * and can be called again at will. A step settles changes, moves the solids to their objects,
 * prepares the bodies, lets Bullet run, gives the motion back and tells the contacts last.
 */
#include "engine/physics/physics.h"

#include <algorithm>
#include <utility>

#include "engine/base/log.h"
#include "engine/physics/physics_world.h"
#include "engine/physics/sphere_on_hull.h"
#include "engine/scene/scene.h"

Physics::World::World() {
    bullet.setGravity({0, 0, 0});
    // Bullet then refreshes the boxes of active objects only, so follow has to do it for fixed
    // ones that were moved.
    bullet.setForceUpdateAllAabbs(false);
    teachSphereOnHull(dispatcher);
    broadphase.getOverlappingPairCache()->setOverlapFilterCallback(this);
}

// Takes the place of Bullet's own filter. A trigger has a Solid apart from that of its body, so
// pairs within one body have to be dropped here too.
bool Physics::World::needBroadphaseCollision(btBroadphaseProxy* first, btBroadphaseProxy* second) const {
    if (!(first->m_collisionFilterGroup & second->m_collisionFilterMask)) return false;
    const Solid &a = Solid::of(first), &b = Solid::of(second);
    if ((a.fixed() && b.fixed()) || (a.body() && a.body() == b.body())) return false;
    return layersTouch(a.object.layer, b.object.layer);
}

void Physics::World::enter(Solid& solid) {
    solid.build();
    // Bullet keeps the layer and mask given at entry; a change of them counts once the solid is
    // entered again.
    int touches = int(layersTouching(solid.object.layer).bits);
    if (auto* rigid = btRigidBody::upcast(solid.bullet.get())) bullet.addRigidBody(rigid, solid.layerBits(), touches);
    else bullet.addCollisionObject(solid.bullet.get(), solid.layerBits(), touches);
}

void Physics::World::leave(Solid& solid) {
    if (solid.bullet) bullet.removeCollisionObject(solid.bullet.get());
}

void Physics::World::rebuild(Solid& solid) {
    leave(solid);
    enter(solid);
}

void Physics::World::add(std::unique_ptr<Solid> solid) {
    solid->index = solids.size();
    enter(*solids.emplace_back(std::move(solid)));
}

// The last solid takes over the free place and its index, so nothing has to be searched or
// shifted. The order is not kept, and `solid` is destroyed on return.
void Physics::World::remove(Solid& solid) {
    leave(solid);
    size_t index = solid.index;
    std::swap(solids[index], solids.back());
    solids[index]->index = index;
    solids.pop_back();
}

Physics::Physics() : world(std::make_unique<World>()) {}
Physics::~Physics() = default;

void Physics::add(Collider& collider) {
    // Marks the collider as new for the coming tellContacts, which then reports its touches as
    // entered.
    collider.since = world->steps;
    settle(collider);
}

void Physics::settle(Collider& collider) {
    // Taking it out first makes it harmless to settle twice, and leaves a collider that may not
    // take part without a Solid.
    remove(collider);
    if (!collider.running() || !collider.object().active() || collider.asleep()) return;
    RigidBody* body = collider.object().getInParents<RigidBody>();
    collider.ownBody = body && body->running() ? body : nullptr;  // one that is enabled later takes over its colliders
    collider.wasTrigger = collider.isTrigger;
    // A trigger stays out of the body's Solid, and so does a collider whose body has none, such as
    // a kinematic one.
    if (collider.ownBody && body->solid && !collider.isTrigger) {
        collider.solid = body->solid;
        collider.solid->colliders.push_back(&collider);
        world->rebuild(*collider.solid);
    } else {
        auto solid = std::make_unique<Solid>(collider.object(), nullptr);
        solid->colliders.push_back(&collider);
        collider.solid = solid.get();
        world->add(std::move(solid));
    }
}

void Physics::remove(Collider& collider) {
    Solid* solid = std::exchange(collider.solid, nullptr);
    if (!solid) return;
    // A Solid without a dynamic body holds just this collider and goes with it. A shared one stays
    // and is built again from the rest.
    if (!solid->dynamic) return world->remove(*solid);
    std::erase(solid->colliders, &collider);
    // No longer set while settle(RigidBody&) is giving up the Solid, which spares a rebuild for
    // each collider that moves out.
    if (solid->dynamic->solid) world->rebuild(*solid);
}

void Physics::add(RigidBody& rigid) {
    // Otherwise the first step of a kinematic body would take the way from its old place for
    // velocity.
    rigid.lastPosition = rigid.transform().position();
    if (!rigid.asleep()) world->bodies.push_back(&rigid);
    settle(rigid);
}

void Physics::remove(RigidBody& rigid) {
    std::erase(world->bodies, &rigid);
    settle(rigid);
}

void Physics::settle(RigidBody& rigid) {
    Solid* old = nullptr;
    bool dynamic = rigid.running() && !rigid.kinematic && !rigid.asleep();
    if (dynamic && !rigid.solid) {
        auto solid = std::make_unique<Solid>(rigid.object(), &rigid);
        Solid& made = *solid;
        world->add(std::move(solid));
        rigid.solid = &made;
    } else if (!dynamic && rigid.solid) {
        // Read before the Solid is let go, since velocity() falls back to the resting value
        // without one.
        rigid.restingVelocity = rigid.velocity();
        rigid.restingSpin = rigid.angularVelocity();
        old = std::exchange(rigid.solid, nullptr);
    }
    // Colliders under a nested body have that one as their nearest and stay with it.
    for (Collider* collider : rigid.object().allInChildren<Collider>())
        if (collider->solid && collider->object().getInParents<RigidBody>() == &rigid) settle(*collider);
    if (!old) return;
    for (Collider* collider : old->colliders) collider->solid = nullptr;  // their objects have just become inactive
    world->remove(*old);
}

static bool sleeps(const Touch& touch) {
    const Owner* collider = Owner::find(touch.a);
    return collider && collider->asleep();
}

// Fits bodies, colliders and remembered touches to whether the scene sleeps. Bodies go first,
// because a collider joins the Solid that its body has by then.
void Physics::settle(Scene& scene) {
    for (RigidBody* body : scene.all<RigidBody>()) {
        std::erase(world->bodies, body);
        if (body->running() && !scene.asleep()) world->bodies.push_back(body);
        settle(*body);
    }
    // The bodies moved only colliders that had a Solid; those that were asleep have none and get
    // theirs here.
    for (Collider* collider : scene.all<Collider>()) settle(*collider);

    // Touches of sleeping colliders are set aside, or the next step would report them as left.
    // They come back on waking, and sorting by pair keeps the order that tellContacts needs.
    std::vector<Touch> all = std::exchange(world->touchingAsleep, {});
    std::ranges::move(std::exchange(world->touching, {}), std::back_inserter(all));
    std::ranges::sort(all, {}, &Touch::pair);
    for (const Touch& touch : all) (sleeps(touch) ? world->touchingAsleep : world->touching).push_back(touch);
}

void Physics::World::follow(bool forQueries) {
    for (size_t i = 0; i < solids.size(); ++i) {
        Solid& solid = *solids[i];
        // Contacts with it are still found, but it no longer pushes anything.
        if (!solid.object.alive())
            solid.bullet->setCollisionFlags(solid.bullet->getCollisionFlags() |
                                            btCollisionObject::CF_NO_CONTACT_RESPONSE);
        Pose pose = solid.object.transform.pose();
        // A rebuild enters the solid anew, which gives it a fresh box as well.
        if (solid.outdated(pose.scale)) rebuild(solid);
        else if (solid.follow(pose) && (forQueries || solid.fixed()))
            bullet.updateSingleAabb(solid.bullet.get());  // a step does it for the others
    }
}

void Physics::settleChanges() {
    // Collected first, because adding a collider changes the very lists that are walked here.
    std::vector<Collider*> turned;  // into a trigger, or back
    for (auto& solid : world->solids)
        std::ranges::copy_if(solid->colliders, std::back_inserter(turned),
                             [](Collider* c) { return c->isTrigger != c->wasTrigger; });
    for (Collider* collider : turned) add(*collider);
    // The two are equal just when they do not fit: a kinematic body with a Solid, or a dynamic one
    // without.
    for (RigidBody* body : world->bodies)
        if (body->kinematic == (body->solid != nullptr)) settle(*body);
}

void Physics::catchUp() {
    settleChanges();
    // No step follows to refresh the boxes, so those of moving bodies are brought up to date too.
    world->follow(true);
}

void Physics::step(float seconds) {
    settleChanges();
    world->follow(false);
    // Must come before Bullet runs: this is where velocityBefore is kept for the contacts.
    for (RigidBody* body : world->bodies) body->beforeStep(seconds);
    // With 0 substeps Bullet takes a single step of exactly this length.
    world->bullet.stepSimulation(seconds, 0);
    for (auto& solid : world->solids)
        if (solid->dynamic) solid->giveMotion();
    tellContacts();
}

/// What was stopped by a contact lies a hair's breadth before it.
std::vector<Touch> Physics::World::findTouches() const {
    constexpr float hairsBreadth = 0.01f;
    std::vector<Touch> touches;
    touches.reserve(size_t(dispatcher.getNumManifolds()));
    for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
        const btPersistentManifold& manifold =
            *const_cast<btCollisionDispatcher&>(dispatcher).getManifoldByIndexInternal(i);
        for (int p = 0; p < manifold.getNumContacts(); ++p) {
            const btManifoldPoint& point = manifold.getContactPoint(p);
            if (point.getDistance() > hairsBreadth) continue;
            Touch touch{Solid::of(manifold.getBody0()).colliderAt(point.m_index0).number(),
                        Solid::of(manifold.getBody1()).colliderAt(point.m_index1).number(),
                        fromBullet(point.getPositionWorldOnB()), fromBullet(point.m_normalWorldOnB),
                        float(point.getDistance())};
            // The lower number goes first, so that a pair looks the same in each step: 7 and 3
            // become 3 and 7. The normal points from b to a and has to turn with them.
            if (touch.a > touch.b) {
                std::swap(touch.a, touch.b);
                touch.normal = -touch.normal;
            }
            touches.push_back(touch);
        }
    }
    // Within a pair the smallest gap comes first, and that is the point which unique keeps.
    std::ranges::sort(touches, {}, [](const Touch& t) { return std::tuple(t.a, t.b, t.gap); });
    touches.erase(std::ranges::unique(touches, {}, &Touch::pair).begin(), touches.end());
    return touches;
}

using ContactHook = void (Component::*)(const Contact&);

static void tell(SceneObject& object, const Contact& contact, ContactHook hook) {
    for (Component* part : object.components()) {
        // Asked again before each part, because the hook of an earlier one may have switched off a
        // part or a collider.
        if (!part->type().has.contact || !part->alive() || !part->mayWork() || !contact.own.running() ||
            !contact.other.running())
            continue;
        Home::Stay here(part->home());
        guarded([&] { return part->title() + ", contact"; }, [&] { (part->*hook)(contact); });
    }
}

// Walks the old and the new touches side by side, both sorted by pair. From (1,2), (1,5) to (1,5),
// (3,4), the first has left, (1,5) stayed and (3,4) entered.
void Physics::tellContacts() {
    std::vector<Touch> before = std::exchange(world->touching, world->findTouches()), entered, stayed, left;
    // Counted up before the hooks run: a collider that they add in step 41 gets 42 and is new in
    // the next one.
    uint64_t step = world->steps++;
    // Looked up by number each time, since a hook may have removed the collider in the meantime.
    auto collider = [](Number number) {
        auto* found = static_cast<Collider*>(Owner::find(number));
        return found && found->running() ? found : nullptr;
    };
    auto isNew = [&](Number number) { return collider(number) && collider(number)->since == step; };

    auto old = before.begin();
    for (const Touch& touch : world->touching) {
        for (; old != before.end() && old->pair() < touch.pair(); ++old) left.push_back(*old);
        bool known = old != before.end() && old->pair() == touch.pair();
        if (known) ++old;
        (known && !isNew(touch.a) && !isNew(touch.b) ? stayed : entered).push_back(touch);
    }
    left.insert(left.end(), old, before.end());
    std::erase_if(left,
                  [&](const Touch& touch) { return isNew(touch.a) || isNew(touch.b); });  // off and on again: no exit

    // By now the collision has changed the velocity, so the one from before the step is used.
    auto velocity = [](const Collider& c) { return c.ownBody ? c.ownBody->velocityBefore : Vector3{}; };
    auto tellAll = [&](const std::vector<Touch>& touches, ContactHook hook) {
        for (const Touch& touch : touches)
            for (float side : {1.f, -1.f}) {
                // The same touch is told from both sides, with the normal turned round for b.
                Collider *own = collider(side > 0 ? touch.a : touch.b), *other = collider(side > 0 ? touch.b : touch.a);
                if (!own || !other) continue;
                Contact contact{*own, *other, touch.point, touch.normal * side, velocity(*other) - velocity(*own)};
                // Fetched before the collider's object is told, as its hooks may change the
                // collider.
                RigidBody* body = own->ownBody.get();
                tell(own->object(), contact, hook);
                // A body on the collider's own object has been told already.
                if (body && body->alive() && &body->object() != &own->object()) tell(body->object(), contact, hook);
            }
    };
    tellAll(entered, &Component::onContactEnter);
    tellAll(stayed, &Component::onContactStay);
    tellAll(left, &Component::onContactExit);
}

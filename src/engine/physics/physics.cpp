#include "engine/physics/physics.h"

#include <algorithm>
#include <utility>

#include "engine/base/log.h"
#include "engine/physics/physics_world.h"

// ---- What stands in the world ----

Physics::World::World() {
    bullet.setGravity({0, 0, 0});
    bullet.setForceUpdateAllAabbs(false);
    broadphase.m_deferedcollide = true;  // all pairs in one pass: a fifth faster in a battle where everything moves
    broadphase.getOverlappingPairCache()->setOverlapFilterCallback(this);
}

bool Physics::World::needBroadphaseCollision(btBroadphaseProxy* first, btBroadphaseProxy* second) const {
    if (!(first->m_collisionFilterGroup & second->m_collisionFilterMask)) return false;
    const Solid &a = Solid::of(first), &b = Solid::of(second);
    if ((a.fixed() && b.fixed()) || (a.body() && a.body() == b.body())) return false;
    return layersTouch(a.object.layer, b.object.layer);
}

void Physics::World::enter(Solid& solid) {
    solid.build();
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
    RigidBody* body = collider.object().getInParents<RigidBody>();
    collider.body = body && body->running() ? body : nullptr;  // one that is enabled later takes over its colliders
    collider.since = world->steps;
    if (collider.body && body->solid && !collider.isTrigger) {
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
    if (!solid->dynamic) return world->remove(*solid);
    std::erase(solid->colliders, &collider);
    if (solid->dynamic->running()) world->rebuild(*solid);
}

void Physics::add(RigidBody& rigid) {
    if (!rigid.kinematic) {
        auto solid = std::make_unique<Solid>(rigid.object(), &rigid);
        Solid& made = *solid;
        world->add(std::move(solid));
        rigid.solid = &made;
    }
    for (Collider* collider : rigid.object().allInChildren<Collider>()) {  // those that were there before join
        if (!collider->solid || collider->body || collider->object().getInParents<RigidBody>() != &rigid) continue;
        remove(*collider);
        add(*collider);
    }
}

void Physics::remove(RigidBody& rigid) {
    rigid.restingVelocity = rigid.velocity();
    rigid.restingSpin = rigid.angularVelocity();
    Solid* solid = std::exchange(rigid.solid, nullptr);
    std::vector<Collider*> left = solid ? solid->colliders : rigid.object().allInChildren<Collider>();
    for (Collider* collider : left) {
        if (solid) collider->solid = nullptr;
        else if (!collider->solid || collider->body.number() != rigid.number()) continue;
        if (!collider->running() || !collider->object().active()) continue;
        remove(*collider);
        add(*collider);
    }
    if (solid) world->remove(*solid);
}

// ---- A step ----

void Physics::World::follow(bool forQueries) {
    for (size_t i = 0; i < solids.size(); ++i) {
        Solid& solid = *solids[i];
        if (!solid.object.alive())
            solid.bullet->setCollisionFlags(solid.bullet->getCollisionFlags() | btCollisionObject::CF_NO_CONTACT_RESPONSE);
        Vector3 scale = solid.pose.scale;
        if (!solid.follow()) continue;
        if (solid.pose.scale != scale) rebuild(solid);
        else if (forQueries || solid.fixed()) bullet.updateSingleAabb(solid.bullet.get());  // a step does it for the others
    }
}

void Physics::catchUp() { world->follow(true); }

void Physics::step(float seconds) {
    world->follow(false);
    world->bullet.stepSimulation(seconds, 0);
    for (auto& solid : world->solids)
        if (solid->dynamic) solid->giveMotion();
    tellContacts();
}

std::vector<Touch> Physics::World::findTouches() const {
    std::vector<Touch> touches;
    for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
        const btPersistentManifold& manifold = *const_cast<btCollisionDispatcher&>(dispatcher).getManifoldByIndexInternal(i);
        for (int p = 0; p < manifold.getNumContacts(); ++p) {
            const btManifoldPoint& point = manifold.getContactPoint(p);
            if (point.getDistance() > 0) continue;
            Number a = Solid::of(manifold.getBody0()).colliderAt(point.m_index0).number();
            Number b = Solid::of(manifold.getBody1()).colliderAt(point.m_index1).number();
            touches.push_back({std::min(a, b), std::max(a, b)});
        }
    }
    std::ranges::sort(touches);
    touches.erase(std::unique(touches.begin(), touches.end()), touches.end());
    return touches;
}

using ContactHook = void (Component::*)(Collider&);

static void tell(SceneObject& object, const Collider& own, Collider& other, ContactHook hook) {
    for (size_t i = 0; i < object.components().size(); ++i) {
        Component& part = *object.components()[i];
        if (part.type().has.contact && own.running() && other.running() && part.mayWork())
            guarded([&] { return part.title() + ", contact"; }, [&] { (part.*hook)(other); });
    }
}

void Physics::tellContacts() {
    std::vector<Touch> before = std::exchange(world->touching, world->findTouches()), entered, stayed, left;
    uint64_t step = world->steps++;
    auto collider = [](Number number) {
        auto* found = static_cast<Collider*>(Owner::find(number));
        return found && found->running() ? found : nullptr;
    };
    auto isNew = [&](Number number) { return collider(number) && collider(number)->since == step; };

    auto old = before.begin();
    for (const Touch& touch : world->touching) {
        for (; old != before.end() && *old < touch; ++old) left.push_back(*old);
        bool known = old != before.end() && *old == touch;
        if (known) ++old;
        (known && !isNew(touch.a) && !isNew(touch.b) ? stayed : entered).push_back(touch);
    }
    left.insert(left.end(), old, before.end());
    std::erase_if(left, [&](const Touch& touch) { return isNew(touch.a) || isNew(touch.b); });  // off and on again: no exit

    auto tellAll = [&](const std::vector<Touch>& touches, ContactHook hook) {
        for (const Touch& touch : touches)
            for (auto [own, other] : {std::pair(touch.a, touch.b), std::pair(touch.b, touch.a)}) {
                Collider *a = collider(own), *b = collider(other);
                if (!a || !b) continue;
                RigidBody* body = a->body.get();
                tell(a->object(), *a, *b, hook);
                if (body && body->alive() && &body->object() != &a->object()) tell(body->object(), *a, *b, hook);
            }
    };
    tellAll(entered, &Component::onContactEnter);
    tellAll(stayed, &Component::onContactStay);
    tellAll(left, &Component::onContactExit);
}

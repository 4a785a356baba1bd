/*
 * Lists under fixed names what the battle screen can read from these records; the remaining
 * records do the same in the header. Battle is the root and reaches the others through its
 * vectors, its flagship and its two optionals. A member that is not listed stays unknown to
 * whoever walks the fields.
 */
#include "battle_ui/battle_model.h"

namespace battle_model {

void Mark::fields(Fields& f) {
    f("ship", ship), f("name", name), f("hull", hull), f("height", height), f("distance", distance), f("side", side),
        f("isTarget", isTarget);
}
// `until` is left out: it only tells the controller when to remove the sign.
void Sign::fields(Fields& f) { f("ship", ship), f("room", room), f("text", text), f("condition", condition), f("height", height); }
void Target::fields(Fields& f) {
    f("name", name), f("kind", kind), f("model", model), f("distance", distance), f("hull", hull), f("stars", stars), f("rooms", rooms);
}
void Flagship::fields(Fields& f) {
    f("name", name), f("model", model), f("bow", bow), f("stern", stern), f("port", port), f("starboard", starboard);
    f("points", points), f("most", most), f("hits", hits), f("hull", hull), f("power", power), f("rooms", rooms);
}
void Ability::fields(Fields& f) {
    f("id", id), f("icon", icon), f("key", key), f("cost", cost), f("price", price), f("isReady", isReady), f("wait", wait),
        f("seconds", seconds);
}
void Battle::fields(Fields& f) {
    f("seconds", seconds), f("support", support), f("chosenUnit", chosenUnit), f("chosenMissile", chosenMissile), f("marks", marks);
    f("signs", signs);
    f("objectives", objectives), f("units", units), f("message", message), f("target", target), f("flagship", flagship);
    f("abilities", abilities), f("missiles", missiles);
}

}  // namespace battle_model

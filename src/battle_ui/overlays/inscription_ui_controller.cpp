/*
 * Late in each frame this copies the inscription and the speaker from the battle view into the
 * model of its screen. It keeps no state of its own besides that model.
 */
#include "combat/battle_view.h"
#include "engine/interface/ui_controller.h"
#include "ships/ship_controller.h"

struct InscriptionModel {
    Handle<SceneObject> on;
    std::string text, colour;
    Handle<SceneObject> speaker;
    std::string name;
    void fields(Fields& f) {
        f("on", on);
        f("text", text);
        f("colour", colour);
        f("speaker", speaker);
        f("name", name);
    }
};

/// What is written on things that the player is shown from near, and who speaks.
class InscriptionUIController : public UIController<InscriptionModel> {
public:
    InscriptionUIController() : UIController("BattleInscription") {}
    void onLateFrame(float) override {
        const BattleView& view = BattleView::current();
        const BattleView::Inscription& seen = view.inscription;
        // An inactive object counts as none, though text and colour are still copied.
        model.on = seen.on && seen.on->active() ? seen.on : nullptr;
        model.text = seen.text;
        model.colour = seen.colour;
        model.speaker = view.speaker;
        // Without a speaker the last name stays in the model, so only `speaker` tells whether
        // somebody talks. A speaker must have a ShipController.
        if (view.speaker) model.name = view.speaker->require<ShipController>().ship.display.nameOrUnknown();
    }
};
static const RegisterComponent<InscriptionUIController> registered;

#include "combat/battle_view.h"
#include "engine/interface/ui_controller.h"

struct InscriptionModel {
    Handle<SceneObject> on;
    std::string text, colour;
    void fields(Fields& f) {
        f("on", on);
        f("text", text);
        f("colour", colour);
    }
};

/// What is written on things that the player is shown from near.
class InscriptionUIController : public UIController<InscriptionModel> {
public:
    InscriptionUIController() : UIController("BattleInscription") {}
    void onLateFrame(float) override {
        const BattleView::Inscription& seen = BattleView::current().inscription;
        model.on = seen.on && seen.on->active() ? seen.on : nullptr;
        model.text = seen.text;
        model.colour = seen.colour;
    }
};
static const RegisterComponent<InscriptionUIController> registered;

#include "combat/battle_view.h"
#include "engine/interface/ui_controller.h"

struct InscriptionModel {
    Handle<SceneObject> on;
    std::string text, colour;
    Handle<SceneObject> speaker;
    std::string name;
    void fields(Fields& f) {
        f("speaker", speaker);
        f("name", name);
        f("on", on);
        f("text", text);
        f("colour", colour);
    }
};

/// What is written on things that the player is shown from near, and who speaks.
class InscriptionUIController : public UIController<InscriptionModel> {
public:
    InscriptionUIController() : UIController("BattleInscription") {}
    void onLateFrame(float) override {
        const BattleView::Inscription& seen = BattleView::current().inscription;
        model.on = seen.on && seen.on->active() ? seen.on : nullptr;
        model.text = seen.text;
        model.colour = seen.colour;
        std::tie(model.speaker, model.name) = std::tie(BattleView::current().speaker.ship, BattleView::current().speaker.name);
    }
};
static const RegisterComponent<InscriptionUIController> registered;

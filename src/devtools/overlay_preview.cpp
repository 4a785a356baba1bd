/*
 * Puts one chosen overlay on the screen when the component starts. onStart picks the case: alerts,
 * cutscene and pages are called up directly, choices come after a delay through a Conversation,
 * and the three endings go through testPresent, which fills in the figures and then reports the
 * end of the battle. The interface and services of a battle must therefore be there before it
 * starts.
 */
#include "battle/battle_state_service.h"
#include "battle/mission_config_service.h"
#include "battle_ui/battle_ui_repo.h"
#include "battle_ui/dialogue/conversation.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "battle_ui/overlays/battle_canvas_ui_controller.h"
#include "combat/battle_tracking_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

NAMED_ENUM(PreviewedOverlay, Title, Alerts, RedAlert, Cutscene, Dialogue, Choices, Pages, Victory, Defeat, Retreat);

/// Beside a battle, shows something that lies over it, with invented figures: for those who work on its look.
class OverlayPreview : public Component {
public:
    PreviewedOverlay overlay = PreviewedOverlay::Victory;

    void fields(Fields& f) override { f("overlay", overlay); }
    void onStart() override {
        using enum PreviewedOverlay;
        auto& canvas = battleUI<BattleCanvasUIController>();
        auto& alerts = battleUI<AlertUIController>();
        // Set for each case, not just for Title: it also switches the card off, so that it does
        // not play over the other overlays. That is why the case for Title has nothing left to do.
        canvas.autoPlayTitleCard = overlay == Title;
        switch (overlay) {
        case Title: break;
        case Alerts:
            alerts.presentInteractiveAvatarAlert(
                {"lore_term_weight_description", "Characters/avatar_operator", "Friend"});
            alerts.presentQuickAlert("battle_status_collision_incoming", 60);
            break;
        case RedAlert: alerts.presentRedAlert(); break;
        case Cutscene:
            BattleView::current().letterBox.hold(*this);
            BattleView::current().skipOffers.hold(*this);
            canvas.showNameCard("lore_term_orvik", "lore_term_struck_off", 60);
            break;
        case Dialogue: break;  // the battle's own
        case Choices:
            // The delay lets the battle get going before the talk opens. It starts at entry "16"
            // and goes on by one step.
            after(*this, 6, [this] {
                talk = std::make_unique<Conversation>("Levels/Scenarios/e1m1");
                talk->play("16");
                talk->proceed();
            });
            break;
        case Pages: showPages(); break;
        case Victory: return testPresent(BattleEndReason::AllEnemiesDestroyed);
        case Defeat: return testPresent(BattleEndReason::PlayerObjectiveFail);
        case Retreat: return testPresent(BattleEndReason::PlayerEscaped);
        }
    }

private:
    // Owns the conversation beyond the delayed call that creates it; a local one would be
    // destroyed as soon as that call returned. Empty unless Choices is shown.
    std::unique_ptr<Conversation> talk;

    void showPages() {
        engine().interface->ask(
            *this,
            {.answers = {"btn_done"},
             .pages = {{"lore_term_drop", "lore_term_drop_description", "Levels/Missions/e0m1/img_armor_tutorial"},
                       {"lore_term_orvik", "lore_term_orvik_description", "Characters/avatar_maxim"},
                       {"lore_term_ice", "lore_term_ice_description"}}});
    }

    // Writes over the session's figures and the mission's rewards, so it suits only a battle whose
    // result does not matter. 34 hits against 40 shots make 85 %; the shots are a list, hence the
    // resize.
    static void testPresent(BattleEndReason reason) {
        BattleSession& session = BattleTrackingService::instance()->session;
        session.gameTime = 287;
        session.maxComboCount = 12;
        session.projectileHits = 34;
        session.projectilesFired.resize(40);
        MissionConfigService& battle = *MissionConfigService::instance();
        // There may be no player's ship, and then only its hit points are left as they are.
        if (ShipController* flagship = battle.shipManager().playerShip())
            flagship->setHitPoints(flagship->ship.getMaxHp() * 0.9f);
        battle.missionConfig.difficulty = MissionDifficulty::Normal;
        battle.missionConfig.rewards = {
            {ResourceType::Money, 999}, {ResourceType::MoneyBonus, 99}, {ResourceType::UpgradeKit, 9}};
        // Comes last, so that whatever responds to the end finds the figures already in place.
        BattleStateService::instance()->notifyGameDidEnd(reason);
    }
};

static const RegisterComponent<OverlayPreview> registered;

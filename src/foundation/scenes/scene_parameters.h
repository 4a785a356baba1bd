#pragma once

#include <any>
#include <map>
#include <string>

/// What one screen leaves for the next: which ship, which mode, where to go back to. A value stays until somebody
/// consumes it, over any number of scenes.
class SceneParameters {
public:
    // What they are called, and what they hold.
    /// Where the player comes from and goes back to: the number of a scene.
    static constexpr const char* previousScene = "hangar_previousSceneIndex";
    /// Whether a battle or a run waits for the player behind the hangar.
    static constexpr const char* canLaunch = "hangar_canLaunch";
    /// The HangarEnvironment in which the hangar lies.
    static constexpr const char* hangarRoom = "hangar_baseType";
    /// Whether the battle counts for no run, whatever is saved.
    static constexpr const char* isInstantAction = "is_instantAction";
    /// Whether an Outlaws run is about to begin.
    static constexpr const char* isNewRun = "outlaws_newGame";
    /// The OutlawsGameMode of that run.
    static constexpr const char* runMode = "outlaws_gameMode";
    /// Whether the menu of the Outlaws mode opens with its title.
    static constexpr const char* showsOutlawsTitle = "outlaws_showSplash";
    /// What a run gives for the battle under way, and what a victory changes: all keys below begin like this, so to
    /// forget it is to forget them all.
    static constexpr const char* allStakes = "outlaws_staged_";
    /// The fuel that the battle costs.
    static constexpr const char* stakedFuel = "outlaws_staged_fuelSpend";
    /// The name of the node to which that fuel leads.
    static constexpr const char* stakedNode = "outlaws_staged_nextNode";
    /// A victory adds this whole number to the sector's threat.
    static constexpr const char* stakedThreat = "outlaws_staged_threat_adjust_value";
    /// A victory multiplies the bounty by this factor.
    static constexpr const char* stakedBounty = "outlaws_staged_boss_reward_adjust_value";
    /// Whether a victory has made the sector's threat smaller, for the sector map to tell.
    static constexpr const char* didReduceThreat = "outlaws_staged_did_reduce_threat";
    /// Whether a victory has changed the bounty, for the sector map to tell.
    static constexpr const char* didRaiseBounty = "outlaws_staged_did_update_boss_reward";

    void set(const std::string& key, std::any value) { values[key] = std::move(value); }
    void set(const std::string& key, const char* text) { values[key] = std::string(text); }
    bool has(const std::string& key) const { return values.contains(key); }

    /// The stored value, or `otherwise` when there is none. Throws when it is of another type. To consume is to take it
    /// out.
    template <class T> T get(const std::string& key, T otherwise = {}, bool consume = false) {
        auto found = values.find(key);
        if (found == values.end()) return otherwise;
        T* stored = std::any_cast<T>(&found->second);
        if (!stored) throw std::runtime_error("the scene parameter " + key + " is of another type");
        T value = *stored;
        if (consume) values.erase(found);
        return value;
    }

    /// Forgets all values whose keys begin like this.
    void forget(const std::string& prefix) {
        std::erase_if(values, [&](const auto& value) { return value.first.starts_with(prefix); });
    }

private:
    std::map<std::string, std::any> values;
};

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
    /// Whether a battle or a run waits for him behind the hangar, and in which HangarEnvironment that lies.
    static constexpr const char *canLaunch = "hangar_canLaunch", *hangarRoom = "hangar_baseType";
    /// Whether the battle counts for no run, whatever is saved.
    static constexpr const char* isInstantAction = "is_instantAction";
    /// Whether a run is about to begin, and its OutlawsGameMode.
    static constexpr const char *isNewRun = "outlaws_newGame", *runMode = "outlaws_gameMode";
    /// Whether the menu of that mode opens with its title.
    static constexpr const char* showsOutlawsTitle = "outlaws_showSplash";
    /// What a run gives for the battle under way: fuel, and the name of the node to which that leads; and what a
    /// victory changes: the sector's threat by a whole number, and the bounty by a factor. To forget the first is to
    /// forget them all.
    static constexpr const char *allStakes = "outlaws_staged_", *stakedFuel = "outlaws_staged_fuelSpend",
                                *stakedNode = "outlaws_staged_nextNode",
                                *stakedThreat = "outlaws_staged_threat_adjust_value",
                                *stakedBounty = "outlaws_staged_boss_reward_adjust_value";
    /// Whether a victory has, for the sector map to tell.
    static constexpr const char *didReduceThreat = "outlaws_staged_did_reduce_threat",
                                *didRaiseBounty = "outlaws_staged_did_update_boss_reward";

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

    /// All whose keys begin like that.
    void forget(const std::string& prefix) {
        std::erase_if(values, [&](const auto& value) { return value.first.starts_with(prefix); });
    }

private:
    std::map<std::string, std::any> values;
};

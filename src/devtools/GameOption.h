#pragma once
#include "engine/core/Container.h"
#include "engine/core/Enum.h"
#include "engine/core/Stream.h"
#include "engine/core/Task.h"

/// What the panel's options are sorted by.
namespace Category {
inline constexpr const char *PlayerWallet = "1. Player Wallet", *Debug = "2. Debug", *Upgrades = "3. Upgrades",
                            *Equipment = "4. Equipment", *PlanetLevel = "5. Planet Level", *Tutorials = "6. Tutorials",
                            *Save = "7. Save", *Adventures = "8. Adventures", *Ads = "9. Ads",
                            *BattlePass = "BattlePass", *VoidBreaker = "VoidBreaker", *CampaignMode = "Campaign",
                            *Gameplay = "Gameplay";
}  // namespace Category

/// A line of the panel: something to do, or a value to enter.
struct OptionDefinition {
    std::string Name, Category;
    std::function<void()> Act;  // none: it is a value
    std::function<std::string()> Read = {};
    std::function<void(const std::string&)> Write = {};  // what cannot be read is left aside
    std::vector<std::string> Choices = {};
    bool EndsGame = false;
};

/// A page of the panel, for one part of the game. It lives as long as the program: what was entered is still there in
/// the next scene. Its options stand on the panel while one of its scenes does.
class GameOption {
public:
    GameOption(std::string category, std::vector<std::string> scenes)
        : _category(std::move(category)), _scenes(std::move(scenes)) {}
    virtual ~GameOption() = default;
    /// Adds its options, with the services of a scene that has begun.
    virtual void Initialize(Container& services) = 0;
    void Cleanup();
    const std::vector<std::string>& Scenes() const { return _scenes; }
    const std::vector<OptionDefinition>& Options() const { return _options; }

protected:
    /// A number, a text, one of an enumeration's names, or "on" and "off".
    template <class T>
    void AddValue(std::string name, T& value);
    void AddAction(std::string name, std::function<void()> act) {
        _options.push_back({std::move(name), _category, std::move(act)});
    }
    /// After it the program ends, or begins again.
    void AddLastAction(std::string name, std::function<void()> act) {
        AddAction(std::move(name), std::move(act));
        _options.back().EndsGame = true;
    }
    /// Says why nothing was done.
    static void Refuse(const std::string& why);
    Subscriptions _subscriptions;
    Tasks _tasks;

private:
    static std::string ToText(double number);
    static void Read(const std::string& text, double& to);
    static void Read(const std::string& text, int& to);
    std::string _category;
    std::vector<std::string> _scenes;
    std::vector<OptionDefinition> _options;
};

template <class T>
void GameOption::AddValue(std::string name, T& value) {
    OptionDefinition option{std::move(name), _category, {}};
    if constexpr (NamedEnum<T>) {
        for (const auto& item : TableOf(value).Items()) option.Choices.push_back(item.first);
        option.Read = [&value] { return std::string(NameOf(value)); };
        option.Write = [&value](const std::string& text) { value = Parse<T>(text).value_or(value); };
    } else if constexpr (std::is_same_v<T, bool>) {
        option.Choices = {"off", "on"};
        option.Read = [&value] { return value ? "on" : "off"; };
        option.Write = [&value](const std::string& text) { value = text == "on"; };
    } else if constexpr (std::is_same_v<T, std::string>) {
        option.Read = [&value] { return value; };
        option.Write = [&value](const std::string& text) { value = text; };
    } else {
        option.Read = [&value] { return ToText(value); };
        option.Write = [&value](const std::string& text) { Read(text, value); };
    }
    _options.push_back(std::move(option));
}

#pragma once

class AppStateHandler;
class GameSceneHelper;
class SaveGameService;
class Device;

/// A language of the game: its code, the system's name for it, its own, what it writes between 12 and 345, and
/// before a tenth.
struct Locale {
    std::string Code, SystemName, NativeName, Thousands, Decimal;
    FIELDS(Code, SystemName, NativeName, Thousands, Decimal)
};
struct LocalesConfig {
    std::vector<Locale> Locales;
    FIELDS(Locales)
};

/// Every text that a player reads stands in the table "Main" of his language: all files below assets/texts/CODE.
class VendrelLocalization {
public:
    static constexpr const char* DefaultTable = "Main";
    static std::string Get(std::string_view key, std::string_view table = DefaultTable);
    /// What all texts of the game come from. English stands in for what another language lacks.
    static std::optional<std::string> Find(std::string_view key);
    /// Without a word in the log.
    static bool Has(std::string_view key);
    static const std::vector<Locale>& AvailableLocales();
    static const Locale& SelectedLocale();
    /// An unknown code changes nothing. False then.
    static bool SelectLocale(std::string_view code);
    /// For checks: all texts of a language.
    static const std::vector<std::pair<std::string, std::string>>& Table(std::string_view code);
};

/// Keys that several features share.
namespace Keys {
inline constexpr const char *AvailableDif = "GENERIC_AVAILABLE_DIFF", *SweepPrevious = "GENERIC_SWEEP_PREVIOUS",
                            *Sweep = "GENERIC_SWEEP", *Level = "GENERIC_LEVEL",
                            *LevelTwoPoints = "GENERIC_LEVEL_TWO_POINTS", *LevelDiff = "GENERIC_LEVEL_DIFF",
                            *LevelShort = "GENERIC_LEVEL_SHORT", *LevelMax = "GENERIC_LEVEL_MAX", *Max = "GENERIC_MAX",
                            *OpenX = "GENERIC_OPEN_X", *DigEventReward = "DIG_EVENT_TITLE_REWARD",
                            *CurrencyNotEnoughResources = "CURRENCY_NOT_ENOUGH_RESOURCES",
                            *CurrencyNotEnoughGems = "CURRENCY_NOT_ENOUGH_GEMS",
                            *CurrencyNotEnoughKeys = "CURRENCY_NOT_ENOUGH_KEYS",
                            *GuildMembersCount = "GUILDS_MEMBERS_COUNT", *IDCopied = "PROFILE_ID_COPIED",
                            *PlanetTitle = "PLANET_TITLE", *PlanetMaxLevelReached = "PLANET_MAX_LEVEL_REACHED",
                            *WeaponSlotLocked = "EQUIPMENT_WEAPON_SLOT_LOCKED";
}  // namespace Keys

/// The player's choice of language, else that of his machine.
class LocalizationService {
public:
    LocalizationService(SaveGameService& save, AppStateHandler& states, GameSceneHelper& scenes, Device& device)
        : _save(save), _states(states), _scenes(scenes), _device(device) {}
    void Initialize();
    /// Saves it and restarts the game in it. What cannot be saved now would be lost then: the language stays.
    void ChangeLanguage(const std::string& languageId);

private:
    SaveGameService& _save;
    AppStateHandler& _states;
    GameSceneHelper& _scenes;
    Device& _device;
};

#pragma once
#include "engine/core/Json.h"

/// Small values that stay on this device, beside the saves: preferences.json in the data folder.
class Preferences {
public:
    explicit Preferences(std::string folder);
    bool Has(std::string_view key) const { return _values.Find(key) != nullptr; }
    int64_t GetInt(std::string_view key, int64_t otherwise = 0) const { return _values[key].AsInt(otherwise); }
    std::string GetText(std::string_view key, std::string otherwise = {}) const;
    /// Written at once: they change seldom.
    void Set(std::string_view key, Json value);
    void Remove(std::string_view key);
    void Clear();

private:
    void Write() const;
    std::string _file;
    Json _values;
};

/// What the game asks of the machine it runs on. Tests ask what was asked.
class Device {
public:
    Device(Preferences& preferences, std::string language, bool isPlaytest);

    /// Made once for this data folder.
    const std::string& Id() const { return _id; }
    /// The name of the system's language: "English", "German".
    const std::string& SystemLanguage() const { return _language; }

    /// Only http, https and mailto, with blanks written as %20; never through a shell. False if it is refused.
    bool OpenAddress(std::string_view address);
    void Copy(std::string_view text);
    /// Also what another program has copied; a playtest knows only its own.
    std::string Clipboard() const;
    void Vibrate(std::string_view pattern, float strength);

    std::vector<std::string> opened, vibrated;  // while it is played by a script

private:
    std::string _id, _language, _clipboard;
    bool _isPlaytest;
};

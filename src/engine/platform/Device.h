#pragma once
#include "engine/core/Json.h"

/// Small settings of this device that are not part of the save. Stored in preferences.json in the data folder.
class Preferences {
public:
    explicit Preferences(std::string folder);
    bool Has(std::string_view key) const { return _values.Find(key) != nullptr; }
    int64_t GetInt(std::string_view key, int64_t otherwise = 0) const { return _values[key].AsInt(otherwise); }
    std::string GetText(std::string_view key, std::string otherwise = {}) const;
    /// Writes the file immediately, so that a killed game loses nothing, but does not wait for the disk.
    void Set(std::string_view key, Json value);
    void Remove(std::string_view key);
    void Clear();

private:
    bool Read(const std::string& file);
    void Write() const;
    std::string _file;  // .old: the previous version, in case that a power failure damages the new one
    Json _values;
};

struct Vibration {
    float strength = 1;     // 0 to 1
    float frequency = 0.5;  // 0: dull, 1: sharp
    float seconds = 0.1f;
};

/// Access to the device: id, language, clipboard, web addresses, vibration. Playtests only record these calls.
class Device {
public:
    Device(Preferences& preferences, std::string language, bool isPlaytest);
    ~Device();

    /// A random id, created once per data folder.
    const std::string& Id() const { return _id; }
    /// English name of the system language: "English", "German".
    const std::string& SystemLanguage() const { return _language; }

    /// Opens an http, https or mailto address, never through a shell. Returns false for other addresses and for those
    /// with spaces, which must be written as %20.
    bool OpenAddress(std::string_view address);
    void Copy(std::string_view text);
    /// Includes text copied in other programs, except in playtests.
    std::string Clipboard() const;
    /// Replaces a vibration that is still running. No-op on devices that cannot vibrate.
    void Vibrate(std::string_view name, const Vibration& vibration);

    std::vector<std::string> opened, vibrated;  // recorded in playtests

private:
    std::string _id, _language, _clipboard;
    bool _isPlaytest;
    struct Motor;
    std::unique_ptr<Motor> _motor;  // opened by the first vibration
};

#pragma once
#include "devtools/GameOption.h"
#include "engine/scene/Object.h"

class CheatsService;
class Engine;
class Object;

/// Shows the options: F1, or in a window the small tab at its edge. It lies above everything and is no popup, so that
/// the game goes on behind it as if nobody looked. Closed, it does not exist.
class DebugPanel {
public:
    DebugPanel(Engine& engine, CheatsService& cheats) : _engine(engine), _cheats(cheats) {}
    void Initialize();
    bool IsOpen() const { return bool(_panel); }
    void Open();
    void Close();

private:
    void OfferProbes();
    void ShowCategory(std::string category);
    void Clear();
    Object& Add(const char* view, std::string_view label, const char* list);
    void AddOption(const OptionDefinition& option);
    void Choose(const OptionDefinition& option);
    void Refresh();
    /// Opens it where this option stands, and taps that.
    void Press(const std::string& category, std::string_view name);
    Engine& _engine;
    CheatsService& _cheats;
    Ref<Object> _panel;
    std::string _category;
    std::vector<std::function<void()>> _refresh;  // shows the values anew
    Subscription _keys, _changes, _tab, _close;
    Subscriptions _tabs, _rows;
};

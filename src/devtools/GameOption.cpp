#include "devtools/GameOption.h"

#include "engine/core/Text.h"
#include "ui/feedback/Toasts.h"

void GameOption::Cleanup() {
    _options.clear();
    _subscriptions.Clear();
    _tasks.Clear();
}

void GameOption::Refuse(const std::string& why) { ToastHelper::Refuse(why + " - Cheat not applied"); }

std::string GameOption::ToText(double number) { return ::ToText(number); }
void GameOption::Read(const std::string& text, double& to) {
    const auto number = ParseDouble(Trim(text));
    if (number && std::isfinite(*number)) to = *number;
}
void GameOption::Read(const std::string& text, int& to) {
    const auto number = ParseInt(Trim(text));
    if (number) to = int(std::clamp<int64_t>(*number, INT32_MIN, INT32_MAX));
}

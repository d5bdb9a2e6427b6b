#include "engine/services/SystemDialogs.h"

#include "engine/Engine.h"
#include "engine/ui/Controls.h"

namespace {
/// Takes the focus and the time from the game, and gives them back whatever ends the dialog.
struct Interruption {
    Engine& engine;
    Ref<Object> dialog;
    TimeBrake brake{engine.clock};
    Interruption(Engine& of, Object& shown) : engine(of), dialog(shown) { engine.SetFocus(false); }
    ~Interruption() {
        if (dialog) dialog->Destroy();
        engine.SetFocus(true);
    }
};
}  // namespace

Task<int> ShownDialogs::Ask(std::string textKey, std::vector<std::string> buttonKeys, std::vector<std::string> values) {
    Object& dialog = _templates.Instantiate("SystemDialog", _world.Root(), _services);
    const Interruption interruption(_services.Get<Engine>(), dialog);
    auto& label = *dialog.Find("text")->Get<Label>();
    label.SetKey(textKey);
    if (!values.empty()) {
        std::string text = label.Shown();
        for (size_t i = 0; i < values.size(); i++) text = ReplaceAll(text, Format("{{0}}", {int(i)}), values[i]);
        label.SetText(text);
    }
    int chosen = -1;
    Subscriptions clicks;
    const auto& buttons = dialog.Find("buttons")->Children();
    for (size_t i = 0; i < buttons.size(); i++) {
        auto* button = buttons[i]->Get<Button>();
        button->SetActive(i < buttonKeys.size());
        if (i >= buttonKeys.size()) continue;
        button->Owner().SetName(buttonKeys[i]);
        button->Owner().Find("label")->Get<Label>()->SetKey(buttonKeys[i]);
        clicks += button->clicked.Subscribe([&chosen, i] { chosen = int(i); });
    }
    co_await Until([&chosen, alive = interruption.dialog] { return chosen >= 0 || !alive; });
    co_return chosen;
}

Task<int> ScriptedDialogs::Ask(std::string textKey, std::vector<std::string>, std::vector<std::string>) {
    asked.push_back(textKey);
    co_await NextFrame();
    if (answers.empty()) co_return -1;
    const int answer = answers.front();
    answers.erase(answers.begin());
    co_return answer;
}

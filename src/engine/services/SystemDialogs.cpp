#include "engine/services/SystemDialogs.h"

#include "engine/Engine.h"
#include "engine/ui/Controls.h"

Task<int> ShownDialogs::Ask(std::string textKey, std::vector<std::string> buttonKeys) {
    Object& dialog = _templates.Instantiate("SystemDialog", _world.Root(), _services);
    const Ref<Object> alive = dialog;
    dialog.Find("text")->Get<Label>()->SetKey(textKey);
    Object& buttons = *dialog.Find("buttons");
    int chosen = -1;
    Subscriptions clicks;
    for (size_t i = 0; i < buttons.Children().size(); i++) {
        auto* button = buttons.Children()[i]->Get<Button>();
        button->SetActive(i < buttonKeys.size());
        if (i >= buttonKeys.size()) continue;
        button->Owner().SetName(buttonKeys[i]);
        button->Owner().Find("label")->Get<Label>()->SetKey(buttonKeys[i]);
        clicks += button->clicked.Subscribe([&chosen, i] { chosen = int(i); });
    }
    Engine& engine = _services.Get<Engine>();
    engine.SetFocus(false);
    co_await Until([&chosen, alive] { return chosen >= 0 || !alive; });
    if (alive) alive->Destroy();
    engine.SetFocus(true);
    co_return chosen;
}

#pragma once
#include "app/config/ConfigReference.h"
#include "ui/popups/PopupName.h"

/// Which template stands behind a name: one table for each context, in assets/config/PopupViews_*.json.
struct PopupViewsConfiguration {
    OrderedMap<PopupName, std::string> PopupViews;
    FIELDS(PopupViews)
};

/// A context's own table, and behind it those of the contexts around.
class PopupWrapper {
public:
    PopupWrapper(ConfigReference<PopupViewsConfiguration>& views, PopupWrapper* parent)
        : _views(views), _parent(parent) {}
    /// Empty, with a line in the log, for a name that nobody knows.
    std::string GetPopup(PopupName name) const;
    /// Null for a name that nobody knows.
    const std::string* Find(PopupName name) const;

private:
    ConfigReference<PopupViewsConfiguration>& _views;
    PopupWrapper* _parent;
};
/// Binds a context's wrapper over the table of that name.
void InstallPopupViews(Container& container, const std::string& table);

#pragma once
#include "engine/ui/Controls.h"
#include "events/weeks/Week.h"
#include "social/boards/Boards.h"
#include "ui/popups/Popup.h"
#include "ui/widgets/Countdown.h"

class ILoadingScreenEvents;
class Leaderboards;
class PopupService;
class PromptService;

/// The home of a weekly event, between its runs: how far the player is, who is near, and the way in.
class WeekMenuView : public Popup {
public:
    Element* remainingTimeContainer = nullptr;
    Countdown* timer = nullptr;
    Label* closed = nullptr;
    ShortBoardView* leaderboardView = nullptr;
    Button *showLeaderboardButton = nullptr, *startButton = nullptr;
    FIELDS(remainingTimeContainer, timer, closed, leaderboardView, showLeaderboardButton, startButton)
    NEEDS(_week, _popups, _boards, _leaderboards, _loading, _prompts)
    PopupName GetPopupName() const override { return _week->Kind.popups.menu; }
    bool IsPage() const override { return true; }
    void Show() override;

protected:
    virtual BoardKind GetBoard() const = 0;
    /// The board of this event, and the player with his result.
    BoardKind GetBoard(const char* id, double score) const;
    virtual void Start() = 0;
    /// The time is up: nobody flies any more.
    virtual void End();
    Week* _week = nullptr;
    PopupService* _popups = nullptr;
    ILoadingScreenEvents* _loading = nullptr;

private:
    BoardService* _boards = nullptr;
    Leaderboards* _leaderboards = nullptr;
    PromptService* _prompts = nullptr;
};

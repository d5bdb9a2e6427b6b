#pragma once
#include "backend/boards/Leaderboards.h"
#include "engine/scene/Object.h"
#include "social/boards/Standing.h"
#include "ui/popups/PopupName.h"
#include "ui/popups/PopupParameters.h"

class Button;
class CardList;
class ICommandApplier;
class IPlayerGuild;
class LeaderboardRepository;
class Image;
class PilotRowView;
class PlayerProfileService;
class PopupService;
class ProfileVisits;
class ServerList;
class Tweens;
struct PilotRow;

using BoardRows = std::vector<LeaderboardEntry>;

/// Everything that sets one board apart from the others:
///
///     BoardKind board = BoardKind::Of(_leaderboards->Get(LeaderboardId::DigEvent));
///     board.Player = _boards->GetPlayerEntry(points);
///     board.Event = {"dig_event_leaderboard_17", endTime, &_leaderboards->leagueResults,
///                    PopupName::DigEventLeaderboardRewardsPopup};
///     view->Show(board);
struct BoardKind {
    static BoardKind Of(LeaderboardEndpoint& board);
    static BoardKind Of(GuildLeaderboardEndpoint& board);

    std::string Id;
    std::function<Task<Response<BoardRows>>()> Read;
    /// Time to read it again.
    std::function<bool()> IsOld;
    /// The player's result goes to the server first. None where it counts by itself.
    std::function<Task<Response<>>(LeaderboardEntry player)> Tell;

    Sorting Order = Sorting::Descending;
    std::string Icon = "ic_bolt";  // beside what the board ranks by
    std::optional<Colour> Light;   // behind the first three; else that of the layout
    /// How that reads, and what stands below a name: else the whole number, and the pilot's guild.
    std::function<std::string(const LeaderboardEntry&)> Value, Detail;
    bool IsOfGuilds = false;
    std::optional<LeaderboardEntry> Player;  // or his guild; without it there is no row of his own

    /// Of a board that ends with an event, and pays prizes then.
    struct EventData {
        std::string ResultId;  // the board's id, "_" and the event's
        int64_t EndTime = 0;   // Unix seconds
        LeaderboardResultEndpoint* Results = nullptr;
        PopupName Prizes{};
    };
    std::optional<EventData> Event;
    /// Places up to the first rise to the next league, those behind the second fall; 0: none.
    struct LeagueData {
        int RankToPromote = 0, RankToDemote = 0;
        std::string Up, Down;  // what stands there
    } League;

    /// In each frame, while it is on the screen.
    void KeepFresh(ServerList& list) const;
    /// The pilot's page; the player's own at once.
    Subscription Visit(ProfileVisits& profiles, const LeaderboardEntry& pilot) const;
};

/// The player, as he stands on all boards, and what he has told them.
class BoardService {
public:
    BoardService(PlayerProfileService& profiles, ConnectionService& server, ICommandApplier& save,
                 LeaderboardRepository& results, IPlayerGuild& guild)
        : _profiles(profiles), _server(server), _save(save), _results(results), _guild(guild) {}
    LeaderboardEntry GetPlayerEntry(double score) const;
    /// Nothing without one.
    std::optional<LeaderboardEntry> GetGuildEntry() const;
    /// Goes on when the board has closed.
    void Tell(const BoardKind& board, const LeaderboardEntry& player);
    /// Its rows, once the player's result has reached the server. Whoever stands on a board that pays prizes will be
    /// told how it has ended.
    Task<Response<BoardRows>> Read(const BoardKind& board);
    /// A score names no event: after the end it would count for the next one.
    bool IsOver(const BoardKind& board) const {
        return board.Event && board.Event->EndTime && Now() >= board.Event->EndTime;
    }
    int64_t Now() const;  // Unix seconds
    double RealTime() const;
    ConnectionService& Connection() const { return _server; }

private:
    PlayerProfileService& _profiles;
    ConnectionService& _server;
    ICommandApplier& _save;
    LeaderboardRepository& _results;
    IPlayerGuild& _guild;
    Tasks _tasks;
};

/// One board on the screen: the first three on steps, the others in a list, and the player's own row, which is there at
/// once. It reads itself again every half minute. A layout has it as <board name="power" colour="#FFB23D"/>.
class BoardView : public Component {
public:
    PilotRowView *first = nullptr, *second = nullptr, *third = nullptr, *player = nullptr;
    ServerList* list = nullptr;
    CardList* cards = nullptr;
    Button* prizes = nullptr;
    std::vector<Image*> light;
    FIELDS(first, second, third, player, list, cards, prizes, light)
    NEEDS(_boards, _profiles, _popups, _tweens)
    void Show(BoardKind board);
    /// The player has done better while he looks.
    void PushPlayerScore(double score);
    void OnUpdate() override { _board.KeepFresh(*list); }

private:
    Task<> AskForPrizes();
    void Draw();
    PilotRow RowOf(const LeaderboardEntry& entry, int place);
    void Open(const LeaderboardEntry& entry);
    void RiseSteps();
    void LandOnSteps();
    BoardService* _boards = nullptr;
    ProfileVisits* _profiles = nullptr;
    PopupService* _popups = nullptr;
    Tweens* _tweens = nullptr;
    BoardKind _board;
    BoardRows _rows;
    Standing _standing;
    double _firstDrawn = 0;
    Subscriptions _subscriptions;
    Task<> _info;
};

/// A few rows of a board, around the player's own place. A layout has it as <shortboard name="board"/>.
class ShortBoardView : public Component {
public:
    std::vector<PilotRowView*> row;
    ServerList* list = nullptr;
    Colour back, ownBack;
    FIELDS(row, list, back, ownBack)
    NEEDS(_boards, _profiles)
    void Show(BoardKind board);
    /// The player has done better while he looks.
    void PushPlayerScore(double score);
    void OnUpdate() override { _board.KeepFresh(*list); }

private:
    bool Draw();
    BoardService* _boards = nullptr;
    ProfileVisits* _profiles = nullptr;
    BoardKind _board;
    BoardRows _rows;
    Subscription _visit;
};

/// Opens a popup that is nothing but one board. Each event has a name of its own for it:
///
///     _popups->Show(PopupName::SurvivalLeaderboardPopup,
///                   BoardPopupParameters(PopupName::SurvivalLeaderboardPopup, Texts::Get("BOARDS_RANKING"), board));
struct BoardPopupParameters : PopupParameters {
    BoardPopupParameters(PopupName name, std::string title, BoardKind board)
        : Name(name), Title(std::move(title)), Board(std::move(board)) {}
    PopupName Name;
    std::string Title;
    BoardKind Board;
};

#pragma once
#include "backend/connection/Connection.h"
#include "engine/scene/Object.h"

class Button;
class Element;

/// A list that the server fills. Until its rows stand it says why: it loads, there are none, or "No connection" with
/// "Try again". In a layout, with a glyph and a sentence for an empty one:
///
///     <serverlist name="members" icon="ic_people" key="GUILDS_EMPTY"><cards name="list" card="Member" …/></serverlist>
///
/// and in code, where `show` tells how many rows there are:
///
///     members->Load([this] { return _guilds->GetMembers(); }, [this](const GuildMembers& found) { return Show(found); });
class ServerList : public Component {
public:
    Element *rows = nullptr, *loading = nullptr, *empty = nullptr, *lost = nullptr;
    Button* retry = nullptr;
    FIELDS(rows, loading, empty, lost, retry)
    NEEDS(_server)
    void OnCreated() override;

    /// Clears the list and asks; an older question is dropped. The first failed try is told at once, four more follow
    /// silently behind it.
    template <class Ask, class Show>
    void Load(Ask ask, Show show) {
        _begin = [this, ask = std::move(ask), show = std::move(show)] { _asking = Run(ask, show); };
        Begin();
    }
    /// The same question once more, behind the rows that stand.
    void Refresh();
    bool IsAsking() const { return _asking.IsRunning(); }
    enum class State { Loading, Rows, Empty, Lost };
    State GetState() const { return _state; }
    /// For rows that come from elsewhere.
    void SetState(State state);

private:
    void Begin();
    void Fail();
    template <class T>
    Task<Response<T>> Try(Task<Response<T>> asked) {
        const Response<T> reply = co_await asked;
        if (!reply.IsOk()) Fail();
        co_return reply;
    }
    template <class Ask, class Show>
    Task<> Run(Ask ask, Show show) {
        const auto reply = co_await _server->Retry(5, [&] { return Try(ask()); });
        if (reply.IsOk()) SetState(show(reply.Data) ? State::Rows : State::Empty);
    }
    ConnectionService* _server = nullptr;
    State _state = State::Loading;
    std::function<void()> _begin;
    Subscription _retry;
    Task<> _asking;
};

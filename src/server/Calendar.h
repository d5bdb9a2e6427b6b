#pragma once
#include "engine/core/Fields.h"

namespace Server {
/// Monday, 5 January 2026, 05:00 UTC: everything of the server counts from here, in steps of whole days.
inline constexpr int64_t WorldBegin = 1767589200, Day = 86400;

/// One run of an event, in Unix seconds.
struct EventRun {
    int id = 0;  // from 1 on; 0: there was none yet
    int rotation = 1;
    int64_t start = 0, end = 0;
    FIELDS(id, rotation, start, end)
    bool IsOn(int64_t now) const { return id > 0 && start <= now && now < end; }
};
/// Of those in the live configuration: the present one, or the last that there was.
EventRun ScheduledRun(std::string_view schedule, int64_t now);
/// Of those that follow one another without a pause: arena weeks, boss days.
EventRun SteadyRun(int days, int64_t now);
}  // namespace Server

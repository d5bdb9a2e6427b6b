#include "persistence/DateTime.h"

#include <cstdio>

using namespace std::chrono;

std::string DateTime::ToText() const {
    const sys_seconds time{seconds(unixSeconds)};
    const sys_days midnight = floor<days>(time);
    const year_month_day date(midnight);
    const hh_mm_ss clock(time - midnight);
    char text[64];
    std::snprintf(text, sizeof text, "%04d-%02u-%02uT%02d:%02d:%02d", int(date.year()), unsigned(date.month()),
                  unsigned(date.day()), int(clock.hours().count()), int(clock.minutes().count()),
                  int(clock.seconds().count()));
    return text;
}

bool DateTime::FromText(std::string_view text) {
    int y = 0, hour = 0, minute = 0;
    unsigned m = 0, d = 0;
    double second = 0;
    int used = 0;
    const std::string whole(text);
    if (std::sscanf(whole.c_str(), "%d-%u-%uT%d:%d:%lf%n", &y, &m, &d, &hour, &minute, &second, &used) != 6 || m < 1 ||
        m > 12 || d < 1 || d > 31)
        return false;
    const sys_days midnight = year(y) / month(m) / day(d);
    unixSeconds = sys_seconds(midnight).time_since_epoch().count() + hour * 3600 + minute * 60 + int64_t(second);
    int offsetHours = 0, offsetMinutes = 0;
    if (std::sscanf(whole.c_str() + used, "%d:%d", &offsetHours, &offsetMinutes) == 2)
        unixSeconds -= offsetHours * 3600 + (offsetHours < 0 ? -offsetMinutes : offsetMinutes) * 60;
    return true;
}

#include "persistence/DateTime.h"

#include <cstdio>

namespace {
/// Days from 1970-01-01 of a date in the Gregorian calendar, and back.
int64_t DaysOf(int64_t year, unsigned month, unsigned day) {
    year -= month <= 2;
    const int64_t era = (year >= 0 ? year : year - 399) / 400;
    const unsigned ofEra = unsigned(year - era * 400);
    const unsigned ofYear = (153 * (month > 2 ? month - 3 : month + 9) + 2) / 5 + day - 1;
    return era * 146097 + int64_t(ofEra * 365 + ofEra / 4 - ofEra / 100 + ofYear) - 719468;
}
}  // namespace

std::string DateTime::ToText() const {
    int64_t days = unixSeconds / 86400, rest = unixSeconds % 86400;
    if (rest < 0) rest += 86400, days--;
    days += 719468;
    const int64_t era = (days >= 0 ? days : days - 146096) / 146097;
    const unsigned ofEra = unsigned(days - era * 146097);
    const unsigned yearOfEra = (ofEra - ofEra / 1460 + ofEra / 36524 - ofEra / 146096) / 365;
    const unsigned ofYear = ofEra - (365 * yearOfEra + yearOfEra / 4 - yearOfEra / 100);
    const unsigned part = (5 * ofYear + 2) / 153;
    const unsigned day = ofYear - (153 * part + 2) / 5 + 1, month = part < 10 ? part + 3 : part - 9;
    const int64_t year = int64_t(yearOfEra) + era * 400 + (month <= 2);
    char text[64];
    std::snprintf(text, sizeof text, "%04d-%02u-%02uT%02d:%02d:%02d", int(year), month, day, int(rest / 3600),
                  int(rest / 60 % 60), int(rest % 60));
    return text;
}

bool DateTime::FromText(std::string_view text) {
    int year = 0, hour = 0, minute = 0;
    unsigned month = 0, day = 0;
    double second = 0;
    int used = 0;
    const std::string whole(text);
    if (std::sscanf(whole.c_str(), "%d-%u-%uT%d:%d:%lf%n", &year, &month, &day, &hour, &minute, &second, &used) != 6 ||
        month < 1 || month > 12 || day < 1 || day > 31)
        return false;
    unixSeconds = DaysOf(year, month, day) * 86400 + hour * 3600 + minute * 60 + int64_t(second);
    int offsetHours = 0, offsetMinutes = 0;
    if (std::sscanf(whole.c_str() + used, "%d:%d", &offsetHours, &offsetMinutes) == 2)
        unixSeconds -= offsetHours * 3600 + (offsetHours < 0 ? -offsetMinutes : offsetMinutes) * 60;
    return true;
}

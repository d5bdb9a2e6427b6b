#pragma once

/// Large numbers as players read them: 1.23K, 4.5aa. Below 1000 they are whole.
namespace NotationHelper {
std::string ToNotationFloor(double number);
std::string ToNotationCeiling(double number);
/// A stat. Below 10 its decimals matter: up to two are shown.
std::string ToNotationStat(double number);
/// All its digits, or so many decimals: 0.25 in English.
std::string ToDecimal(double number);
std::string ToDecimal(double number, int decimals);
/// Where each one counts: 12,345 in English.
std::string ToWholeNumber(double number);
}  // namespace NotationHelper

/// Times as players read them.
namespace TimeTexts {
std::string ToCountdownString(double seconds);       // 2d 07h 33m
std::string ToShortCountdownString(double seconds);  // 2d 07h
std::string ToGameTimerString(double seconds);       // 55:33:20
std::string ToDurationString(double seconds);        // 2d 7h 33m, without what is zero at the end
}  // namespace TimeTexts

#pragma once
#include <algorithm>
#include <utility>

/// True for control characters, including those that are invisible or change the text direction.
constexpr bool IsControlCharacter(char32_t letter) {
    const auto within = [letter](char32_t first, char32_t last) { return letter >= first && letter <= last; };
    return letter < U' ' || within(0x7F, 0x9F) || letter == 0xAD || within(0x200B, 0x200F) || within(0x2028, 0x202E) ||
           within(0x2060, 0x206F) || letter == 0xFEFF || within(0xFFF9, 0xFFFB) || within(0xE0000, 0xE007F);
}

/// True for control characters, spaces of all widths, fillers, and marks that only change the letter before them.
constexpr bool IsWithoutShape(char32_t letter) {
    constexpr std::pair<char32_t, char32_t> Ranges[]{
        {0x20, 0x20},     {0xA0, 0xA0},     {0x300, 0x36F},   {0x61C, 0x61C},   {0x115F, 0x1160},  {0x1680, 0x1680},
        {0x17B4, 0x17B5}, {0x180B, 0x180F}, {0x2000, 0x200A}, {0x202F, 0x202F}, {0x205F, 0x205F},  {0x2800, 0x2800},
        {0x3000, 0x3000}, {0x3164, 0x3164}, {0xFE00, 0xFE0F}, {0xFFA0, 0xFFA0}, {0xE0080, 0xE0FFF}};
    return IsControlCharacter(letter) || std::ranges::any_of(Ranges, [letter](auto range) {
               return letter >= range.first && letter <= range.second;
           });
}

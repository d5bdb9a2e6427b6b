#pragma once

/// True for control characters, including those that are invisible or change the text direction.
constexpr bool IsControlCharacter(char32_t letter) {
    const auto within = [letter](char32_t first, char32_t last) { return letter >= first && letter <= last; };
    return letter < U' ' || within(0x7F, 0x9F) || letter == 0xAD || within(0x200B, 0x200F) || within(0x2028, 0x202E) ||
           within(0x2060, 0x206F) || letter == 0xFEFF || within(0xFFF9, 0xFFFB) || within(0xE0000, 0xE007F);
}

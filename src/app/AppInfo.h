#pragma once

/// Who the game is. Save files are enciphered under a key made from the first three: never change them.
namespace AppInfo {
inline constexpr const char* Company = "Vendrel Games";
inline constexpr const char* Product = "Kestrium";
inline constexpr const char* Identifier = "com.vendrel.kestrium";
inline constexpr const char* Version = "1.0.0";
}  // namespace AppInfo

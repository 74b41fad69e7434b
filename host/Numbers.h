// Parses numbers that the user has typed. The decimal separator is a point in every locale.
#pragma once

#include <charconv>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>

namespace Host {

// Returns nothing unless the whole text is one finite number. It may have the long minus that manuals print.
inline std::optional<double> ParseNumber(std::string text) {
    constexpr std::string_view longMinus = "\u2212";
    if (text.starts_with(longMinus)) text.replace(0, longMinus.size(), "-");
    // std::from_chars doesn't accept a plus, so it is removed. But "+-1" keeps it, and remains invalid.
    const bool isFollowedByMinus = text.starts_with("+-");
    if (text.starts_with('+') && !isFollowedByMinus) text.erase(0, 1);
    double value;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(value)) return {};
    return value;
}

inline std::optional<int> ParseInteger(std::string_view text, int base = 10) {
    int value;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, base);
    if (error != std::errc() || end != text.data() + text.size()) return {};
    return value;
}

} // namespace Host

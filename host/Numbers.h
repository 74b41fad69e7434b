// Numbers as they are typed, the same in every language of the system.
#pragma once

#include <charconv>
#include <cmath>
#include <optional>
#include <string_view>

namespace Host {

// Nothing unless the whole text is a finite decimal number.
inline std::optional<double> ParseNumber(std::string_view text) {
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

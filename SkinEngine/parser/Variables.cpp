#include "SkinEngine/parser/Variables.h"

#include <cstring>
#include <string>
#include <utility>
#include <vector>

namespace Ardel::AppEngine {

namespace {

// Without a limit, a skin could use up all memory by setting a variable to "$x$$x$" a few dozen times.
constexpr size_t MaxLength = 1 << 20;

} // namespace

bool ReplaceVariables(const Containers::IConstNamedAttributes& variables, Core::CCharString& text,
                      char delimiter) {
    const char* const source = text.GetString();
    const char* rest = source; // the part of the source that has not been copied to the output
    std::string output;
    std::string name;
    // Each delimiter can end one variable and begin the next: "$a$b$" contains the variables "a" and "b".
    const char* closing = nullptr;
    for (const char* opening = std::strchr(source, delimiter); opening; opening = closing) {
        closing = std::strchr(opening + 1, delimiter);
        if (!closing) break;
        name.assign(opening + 1, closing);
        const char* const value = variables.GetAttribute(name.c_str());
        const bool canReplace = value && output.size() + std::strlen(value) <= MaxLength;
        if (!canReplace) continue; // its text remains in `rest`, and is copied later
        // When "a" in "$a$b$" has been replaced, `rest` begins after the delimiter that opens "b".
        if (opening > rest) output.append(rest, opening);
        output += value;
        rest = closing + 1;
    }
    const bool isUnchanged = rest == source;
    if (isUnchanged) return false;
    output += rest;
    text = output.c_str();
    return true;
}

bool ReplaceVariablesInAttributes(const Containers::IConstNamedAttributes& variables,
                                  Containers::INamedAttributes& attributes, char delimiter) {
    std::vector<std::pair<const char*, Core::CCharString>> changes;
    const auto names = attributes.CreateNamesIterator();
    const auto values = attributes.CreateValuesIterator();
    for (names->First(), values->First(); !names->IsDone(); names->Next(), values->Next()) {
        if (!std::strchr(values->GetCurrent(), delimiter)) continue;
        Core::CCharString value = values->GetCurrent();
        if (ReplaceVariables(variables, value, delimiter))
            changes.emplace_back(names->GetCurrent(), std::move(value));
    }
    // The values are changed only now, because the iterators above were still reading the attributes.
    for (const auto& [name, value] : changes)
        attributes.SetAttribute(name, value.GetString());
    return !changes.empty();
}

} // namespace Ardel::AppEngine

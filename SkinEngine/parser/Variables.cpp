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
    const char* opening = std::strchr(source, delimiter);
    if (!opening) return false;
    std::string output;
    const char* rest = source; // the source text that the output doesn't contain yet
    std::string name;
    // Two neighbouring delimiters can enclose a variable: "$a$b$" contains the variables "a" and "b".
    while (const char* const closing = std::strchr(opening + 1, delimiter)) {
        name.assign(opening + 1, closing);
        const char* const value = variables.GetAttribute(name.c_str());
        if (value && output.size() + std::strlen(value) <= MaxLength) {
            const bool followsDirectly = opening < rest; // "b" in the example, if "a" was replaced
            if (!followsDirectly) output.append(rest, opening);
            output += value;
            rest = closing + 1;
        }
        opening = closing;
    }
    if (rest == source) return false; // nothing was replaced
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

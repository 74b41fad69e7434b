/*
 * Builds the keys for a list's elements and its length from one item name, so that writing and
 * reading code agree.
 */
#include "foundation/serialization/Serialization.h"

#include "foundation/core/Text.h"

namespace Ardel::Serialization {

Core::CCharString ItemKey(const char* itemName, int index) {
    Core::CCharString key = itemName;
    Core::IntToText(index, key, true);
    return key;
}

Core::CCharString CountKey(const char* itemName) {
    Core::CCharString key = itemName;
    key.Append("Count");
    return key;
}

} // namespace Ardel::Serialization

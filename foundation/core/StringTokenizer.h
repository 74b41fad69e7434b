#pragma once

#include "foundation/core/CharString.h"
#include "foundation/core/Command.h"

namespace Ardel::Core {

// Walks the fields of a text between separator characters in both directions. Empty
// fields count. The source must outlive the tokenizer unchanged.
class CStringTokenizer {
public:
    CStringTokenizer(const CCharString& source, char separator) : source_(source), separator_(separator) {}

    void First();
    void Next();
    void Previous();
    void Last();
    void MarkEnd();
    bool IsAtEnd() const { return atEnd_; }
    const CCharString& GetToken() const { return token_; }

    // Hands every field that is not empty to the receiver.
    static void ForEachToken(const CCharString& source, char separator, TIArgCommand<const char*>& receiver);

private:
    void StepForwards();
    void StepBackwards();

    CCharString token_;
    const CCharString& source_;
    char separator_;
    int position_ = 0;  // the separator at the token's edge in walking direction
    int direction_ = 0; // 1 forwards, -1 backwards
    bool atEnd_ = false;
};

} // namespace Ardel::Core

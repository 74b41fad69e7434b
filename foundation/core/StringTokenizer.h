#pragma once

#include "foundation/core/CharString.h"
#include "foundation/core/Command.h"

namespace Ardel::Core {

// Splits a text at a separator character and visits the parts, including empty ones, in either direction. The
// text isn't copied: it must not change while the tokenizer is used.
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

    // Calls the receiver with each token that isn't empty.
    static void ForEachToken(const CCharString& source, char separator, TIArgCommand<const char*>& receiver);

private:
    void StepForwards();
    void StepBackwards();

    CCharString token_;
    const CCharString& source_;
    char separator_;
    int position_ = 0;  // of the separator after the current token or, after a backward step, before it
    int direction_ = 0; // of the last step: 1 forwards, -1 backwards
    bool atEnd_ = false;
};

} // namespace Ardel::Core

#include "foundation/core/StringTokenizer.h"

namespace Ardel::Core {

void CStringTokenizer::MarkEnd() {
    direction_ = 0;
    token_ = "";
    atEnd_ = true;
    position_ = source_.GetLength() + 1;
}

void CStringTokenizer::First() {
    if (source_.IsEmpty()) return MarkEnd();
    position_ = -1;
    StepForwards();
}

void CStringTokenizer::Last() {
    if (source_.IsEmpty()) return MarkEnd();
    position_ = source_.GetLength();
    StepBackwards();
}

void CStringTokenizer::Next() {
    // After a backward step, position_ is before the current token: the first step reads this token again.
    if (direction_ == -1) StepForwards();
    StepForwards();
}

void CStringTokenizer::Previous() {
    // After a forward step, position_ is after the current token: the first step reads this token again.
    if (direction_ == 1) StepBackwards();
    StepBackwards();
}

void CStringTokenizer::StepForwards() {
    const int before = position_;
    if (before >= source_.GetLength()) return MarkEnd();
    position_ = source_.FindChar(separator_, before + 1);
    if (position_ < 0) position_ = source_.GetLength();
    source_.GetSubString(before + 1, position_ - 1, token_);
    direction_ = 1;
    atEnd_ = false;
}

void CStringTokenizer::StepBackwards() {
    const int after = position_;
    if (after < 0) return MarkEnd();
    position_ = after > 0 ? source_.ReverseFindChar(separator_, after - 1) : -1;
    source_.GetSubString(position_ + 1, after - 1, token_);
    direction_ = -1;
    atEnd_ = false;
}

void CStringTokenizer::ForEachToken(const CCharString& source, char separator,
                                    TIArgCommand<const char*>& receiver) {
    CStringTokenizer tokenizer(source, separator);
    for (tokenizer.First(); !tokenizer.IsAtEnd(); tokenizer.Next())
        if (!tokenizer.GetToken().IsEmpty()) receiver.Execute(tokenizer.GetToken().GetString());
}

} // namespace Ardel::Core

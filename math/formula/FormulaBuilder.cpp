#include "math/formula/FormulaBuilder.h"

#include "foundation/core/Text.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <iterator>
#include <new>
#include <numbers>
#include <string>
#include <string_view>
#include <vector>

namespace Ardel::Math {

namespace {

using namespace FunctionsLibrary;

// Operators with a higher level are applied first, and those with the same level from left to right.
struct COperator {
    int level;
    std::string_view text;
    IBinaryFunction* (*getInstance)();
};
constexpr int LowestLevel = 1;
constexpr COperator operators[] = {
    {1, "or", TBinaryFunction<Or>::GetInstance},
    {1, "||", TBinaryFunction<Or>::GetInstance},
    {2, "and", TBinaryFunction<And>::GetInstance},
    {2, "&&", TBinaryFunction<And>::GetInstance},
    {3, "=", TBinaryFunction<Equality>::GetInstance},
    {3, "==", TBinaryFunction<Equality>::GetInstance},
    {3, "!=", TBinaryFunction<NotEqual>::GetInstance},
    {3, "<>", TBinaryFunction<NotEqual>::GetInstance},
    {4, "<", TBinaryFunction<LowerThan>::GetInstance},
    {4, "<=", TBinaryFunction<LowerThanEqual>::GetInstance},
    {4, ">", TBinaryFunction<GreaterThan>::GetInstance},
    {4, ">=", TBinaryFunction<GreaterThanEqual>::GetInstance},
    {5, "+", TBinaryFunction<Sum>::GetInstance},
    {5, "-", TBinaryFunction<Difference>::GetInstance},
    {6, "*", TBinaryFunction<Product>::GetInstance},
    {6, "/", TBinaryFunction<Division>::GetInstance},
    {6, "%", TBinaryFunction<Modulo>::GetInstance},
    {7, "^", TBinaryFunction<Power>::GetInstance},
};

const COperator* FindOperator(std::string_view text) {
    const auto* const found = std::ranges::find(operators, text, &COperator::text);
    return found != std::end(operators) ? found : nullptr;
}

// Splits a formula into tokens, and provides one after the other.
class CFormulaTokens {
public:
    enum EKind {
        End,
        Number,
        Text, // in single quotes, or a date between two "#"
        Name,
        Symbol, // an operator, a parenthesis, a comma, or a word that can't be a name, such as "and"
        Invalid,
    };

    explicit CFormulaTokens(const char* formula) : end_(formula) { Advance(); }

    EKind GetKind() const { return kind_; }
    std::string_view GetText() const { return {start_, end_}; }
    const COperator* GetOperator() const { return kind_ == Symbol ? FindOperator(GetText()) : nullptr; }
    bool HasErrors() const { return hasErrors_; }

    void Advance() {
        do {
            end_ += std::strspn(end_, " \t\n\f\r");
            start_ = end_;
            kind_ = Read();
        } while (kind_ == Invalid);
    }
    // Advances if the current token is this symbol.
    bool Accept(std::string_view symbol) {
        const bool isAccepted = kind_ == Symbol && GetText() == symbol;
        if (isAccepted) Advance();
        return isAccepted;
    }
    // Skips the rest of the formula, so that the parser stops.
    void Fail() {
        hasErrors_ = true;
        start_ = end_ = "";
        kind_ = End;
    }

private:
    static constexpr char Digits[] = "0123456789";
    static constexpr char Letters[] = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ_";
    static constexpr char LettersAndDigits[] =
        "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ_0123456789";

    static bool IsOneOf(std::string_view characters, char c) { return characters.find(c) != characters.npos; }

    EKind Read() {
        const char first = *end_;
        if (!first) return End;
        if (IsOneOf(Letters, first) || first == '$') return ReadName();
        if (IsOneOf(Digits, first) || first == '.') return ReadNumber();
        if (first == '\'') return ReadText();
        if (first == '#') return ReadDate();
        return ReadSymbol();
    }

    // Reads a name such as "$voices[0].gain", or a word that can't be a name, such as "and".
    EKind ReadName() {
        end_ += std::strspn(end_, "$.");
        while (IsOneOf(LettersAndDigits, *end_)) {
            end_ += std::strspn(end_, LettersAndDigits);
            end_ += GetIndexLength(end_);
            end_ += std::strspn(end_, "$.");
        }
        const std::string_view text = GetText();
        const bool isReserved = FindOperator(text) || text == "not" || text == "true" || text == "false";
        // Before a bracket, as in "true[x]", even such a word has always been read as a name.
        return isReserved && *end_ != '[' ? Symbol : Name;
    }
    // The index of a collection item is a part of the name: voices[0].gain or voices[*].gain.
    static size_t GetIndexLength(const char* text) {
        if (*text != '[') return 0;
        const size_t length = text[1] == '*' ? 1 : std::strspn(text + 1, Digits);
        return length > 0 && text[1 + length] == ']' ? length + 2 : 0;
    }

    EKind ReadNumber() {
        end_ += std::strspn(end_, Digits);
        if (*end_ != '.') return Number;
        const size_t decimals = std::strspn(++end_, Digits);
        end_ += decimals;
        return decimals > 0 ? Number : SkipTokenAndNext(1);
    }

    EKind ReadText() {
        // The number of skipped characters depends on the mistake and must not change: see SkipTokenAndNext.
        constexpr int wrongCharacter = 1, wrongCharacterAndNext = 2;
        for (++end_; *end_ != '\''; ++end_) {
            const bool isEndOrControlCharacter = static_cast<unsigned char>(*end_) < ' ';
            if (isEndOrControlCharacter) return SkipTokenAndNext(wrongCharacterAndNext);
            if (*end_ != '\\') continue;
            ++end_; // the character after the backslash
            if (!IsOneOf("nrtu'\\", *end_)) return SkipTokenAndNext(wrongCharacter);
            const int hexDigitsCount = *end_ == 'u' ? 4 : 0;
            for (int i = 0; i < hexDigitsCount; ++i) {
                ++end_;
                if (!IsOneOf("0123456789abcdefABCDEF", *end_)) return SkipTokenAndNext(wrongCharacterAndNext);
            }
        }
        ++end_;
        return Text;
    }
    EKind ReadDate() {
        ++end_;
        end_ += std::strcspn(end_, "#");
        if (!*end_) return SkipTokenAndNext(0);
        ++end_;
        return Text;
    }

    EKind ReadSymbol() {
        const bool hasTwoCharacters = FindOperator({start_, 2});
        end_ += hasTwoCharacters ? 2 : 1;
        if (FindOperator(GetText()) || IsOneOf("!(),", *start_)) return Symbol;
        return SkipTokenAndNext(IsOneOf("|&", *start_) ? 2 : 0);
    }

    // Existing skins may contain formulas with mistakes, so an invalid token is skipped instead of refused.
    // The number of characters that are skipped after it must not change either: "x & y" has always meant x.
    EKind SkipTokenAndNext(int charactersAfterIt) {
        hasErrors_ = true;
        for (int i = 0; i < charactersAfterIt && *end_; ++i)
            ++end_;
        return Invalid;
    }

    const char* start_ = nullptr; // the beginning of the current token
    const char* end_;             // the end of the current token
    EKind kind_ = End;
    bool hasErrors_ = false;
};

void ReportErrors(const char* text) {
    constexpr int maxCharacters = 60;
    std::string start(text, static_cast<size_t>(std::min(Core::StringLength(text), maxCharacters)));
    for (char& c : start)
        if (c < ' ' || c > '~') c = '?';
    std::fprintf(stderr, "Formula with errors: %s\n", start.c_str());
}

std::unique_ptr<IConstant> Compose(std::unique_ptr<IFunction> function, std::unique_ptr<IConstant> operand) {
    return std::make_unique<CConstantComposition>(std::move(function), std::move(operand));
}
std::unique_ptr<IFunction> Compose(std::unique_ptr<IFunction> function, std::unique_ptr<IFunction> operand) {
    return std::make_unique<CFunctionsComposition>(std::move(operand), std::move(function));
}
std::unique_ptr<IBinaryFunction> Compose(std::unique_ptr<IFunction> function,
                                         std::unique_ptr<IBinaryFunction> operand) {
    return std::make_unique<CBinaryFunctionComposition>(std::move(function), std::move(operand));
}

} // namespace

// Each function reads one rule of the grammar, which is written above the function, and builds the objects
// for that part of the formula.
template <class T>
class TLocalFormulaBuilder<T>::CParser {
public:
    CParser(TLocalFormulaBuilder& builder, const char* formula) : builder_(builder), tokens_(formula) {}

    // expression end
    std::unique_ptr<T> ParseFormula() {
        CPart formula = ParseExpression(LowestLevel);
        if (tokens_.GetKind() != CFormulaTokens::End) formula = Fail();
        return std::move(formula.function);
    }
    bool HasErrors() const { return tokens_.HasErrors(); }

private:
    using CValue = typename TFormulaParts<T>::CValue;
    using CCombination = typename TFormulaParts<T>::CCombination;

    // The function is null if the part is invalid or has no numeric value, such as a text or an unknown name.
    // In the second case, parsing continues, so that errors in the rest of the formula are reported.
    struct CPart {
        std::unique_ptr<T> function;
        int depth = 1; // see CNesting
    };

    // signed (operator signed)*
    // Ends before an operator with a lower level, which belongs to the caller's part.
    CPart ParseExpression(int level) {
        CPart left = ParseSigned();
        for (;;) {
            const COperator* const found = tokens_.GetOperator();
            if (!found || found->level < level) return left;
            tokens_.Advance();
            CPart right = ParseExpression(found->level + 1);
            left = Combine(found->getInstance()->Clone(), std::move(left), std::move(right));
        }
    }

    // ("-" | "!" | "not")? operand
    // A sign binds tighter than a power: -2^2 is 4. It can't be repeated: --2 is invalid.
    CPart ParseSigned() {
        if (tokens_.Accept("-")) return Apply(TFunction<Negate>::GetInstance()->Clone(), ParseOperand());
        if (tokens_.Accept("!") || tokens_.Accept("not"))
            return Apply(TFunction<Not>::GetInstance()->Clone(), ParseOperand());
        return ParseOperand();
    }

    // "(" expression ")" | "true" | "false" | number | text | name | call
    CPart ParseOperand() {
        if (tokens_.Accept("(")) {
            CPart inner = ParseInnerExpression();
            return tokens_.Accept(")") ? std::move(inner) : Fail();
        }
        if (tokens_.Accept("true")) return {std::make_unique<CValue>(1)};
        if (tokens_.Accept("false")) return {std::make_unique<CValue>(0)};

        const CFormulaTokens::EKind kind = tokens_.GetKind();
        const std::string text(tokens_.GetText());
        if (kind == CFormulaTokens::End || kind == CFormulaTokens::Symbol) return Fail();
        tokens_.Advance();
        if (kind == CFormulaTokens::Text) return {}; // a text has no numeric value: see CPart
        if (kind == CFormulaTokens::Number) {
            double value = 0;
            Core::ParseDouble(text.c_str(), value);
            return {std::make_unique<CValue>(value)};
        }
        return tokens_.Accept("(") ? ParseCall(text.c_str()) : CPart{builder_.CreateParameter(text.c_str())};
    }

    // (expression ("," expression)*)? ")"
    CPart ParseCall(const char* name) {
        std::vector<CPart> arguments;
        if (!tokens_.Accept(")")) {
            do
                arguments.push_back(ParseInnerExpression());
            while (tokens_.Accept(","));
            if (!tokens_.Accept(")")) return Fail();
        }
        if (arguments.size() == 1) return Apply(builder_.CreateFunction(name), std::move(arguments[0]));
        if (arguments.size() != 2) return {}; // no function has this number of arguments
        return Combine(builder_.CreateBinaryFunction(name), std::move(arguments[0]), std::move(arguments[1]));
    }

    // An expression in parentheses. Too many of them would overflow the stack.
    CPart ParseInnerExpression() {
        if (openParentheses_ == Serialization::MaxObjectDepth) return Fail();
        ++openParentheses_;
        CPart expression = ParseExpression(LowestLevel);
        --openParentheses_;
        return expression;
    }

    // Ends the parsing. Returning an empty part without this call doesn't: see CPart.
    CPart Fail() {
        tokens_.Fail();
        return {};
    }

    CPart Apply(std::unique_ptr<IFunction> function, CPart operand) {
        if (!function || !operand.function) return {};
        const int depth = 1 + std::max(GetNesting(*function).depth, operand.depth);
        if (depth > Serialization::MaxObjectDepth) return {};
        return {Compose(std::move(function), std::move(operand.function)), depth};
    }
    CPart Combine(std::unique_ptr<IBinaryFunction> function, CPart left, CPart right) {
        if (!function || !left.function || !right.function) return {};
        const int depth = 1 + std::max({GetNesting(*function).depth, left.depth, right.depth});
        if (depth > Serialization::MaxObjectDepth) return {};
        return {std::make_unique<CCombination>(std::move(left.function), std::move(right.function),
                                               std::move(function)),
                depth};
    }

    TLocalFormulaBuilder& builder_; // knows the names
    CFormulaTokens tokens_;
    int openParentheses_ = 0;
};

template <class T>
std::unique_ptr<T> TLocalFormulaBuilder<T>::CreateFromText(const char* text) try {
    if (!text) return nullptr;
    CParser parser(*this, text);
    std::unique_ptr<T> function = parser.ParseFormula();
    if (parser.HasErrors()) ReportErrors(text);
    return function;
} catch (const std::bad_alloc&) {
    return nullptr;
}

template <class T>
std::unique_ptr<T> TLocalFormulaBuilder<T>::CreateParameter(const char* name) {
    if (!Core::AreStringsEqual(name, "pi")) return nullptr;
    return std::make_unique<typename TFormulaParts<T>::CValue>(std::numbers::pi);
}

template <class T>
std::unique_ptr<IFunction> TLocalFormulaBuilder<T>::CreateFunction(const char* name) {
    const IFunction* const function = FindNamedFunction(name);
    return function ? function->Clone() : nullptr;
}

template <class T>
std::unique_ptr<IBinaryFunction> TLocalFormulaBuilder<T>::CreateBinaryFunction(const char* name) {
    const IBinaryFunction* const function = FindNamedBinaryFunction(name);
    return function ? function->Clone() : nullptr;
}

template class TLocalFormulaBuilder<IConstant>;
template class TLocalFormulaBuilder<IFunction>;
template class TLocalFormulaBuilder<IBinaryFunction>;

std::unique_ptr<IFunction> CFunctionFormulaBuilder::CreateParameter(const char* name) {
    if (auto known = TLocalFormulaBuilder::CreateParameter(name)) return known;
    return variable_ == name ? TFunction<Identity>::GetInstance()->Clone() : nullptr;
}

std::unique_ptr<IBinaryFunction> CBinaryFunctionFormulaBuilder::CreateParameter(const char* name) {
    if (auto known = TLocalFormulaBuilder::CreateParameter(name)) return known;
    if (first_ == name) return TBinaryFunction<X>::GetInstance()->Clone();
    return second_ == name ? TBinaryFunction<Y>::GetInstance()->Clone() : nullptr;
}

} // namespace Ardel::Math

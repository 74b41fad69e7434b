#include "math/formula/SyntaxTree.h"

#include "SkinEngine/Formula/FormulaLexer.h"
#include "SkinEngine/Formula/FormulaParser.h"
#include "foundation/core/Text.h"
#include "foundation/serialization/RuntimeObject.h"

#include <algorithm>
#include <cstdio>
#include <string>

namespace Ardel::Math {

namespace {

struct CAntlrDeleter {
    template <class T>
    void operator()(T* object) const {
        object->free(object);
    }
    void operator()(ANTLR3_INPUT_STREAM* input) const { input->close(input); }
};
template <class T>
using TAntlrPointer = std::unique_ptr<T, CAntlrDeleter>;

// The parser calls itself for each open parenthesis, even while it recovers from errors. Too many of them
// would overflow the stack.
bool IsNestedTooDeep(ANTLR3_COMMON_TOKEN_STREAM& stream) {
    ANTLR3_VECTOR& tokens = *stream.getTokens(&stream);
    int open = 0;
    for (ANTLR3_UINT32 i = 0; i < tokens.count; ++i) {
        auto* const token = static_cast<pANTLR3_COMMON_TOKEN>(tokens.get(&tokens, i));
        const ANTLR3_UINT32 type = token->getType(token);
        if (type == OPEN) ++open;
        if (type == CLOSE) open = std::max(open - 1, 0);
        if (open > Serialization::MaxObjectDepth) return true;
    }
    return false;
}

// Replaces a function of the library that would print a long message for each error.
void CountError(pANTLR3_BASE_RECOGNIZER recognizer, pANTLR3_UINT8*) {
    // The library itself counts only the errors of the parser.
    if (recognizer->type == ANTLR3_TYPE_LEXER) ++recognizer->state->errorCount;
}

void ReportErrors(const char* text) {
    constexpr int maxCharacters = 60;
    std::string start(text, static_cast<size_t>(std::min(Core::StringLength(text), maxCharacters)));
    for (char& c : start)
        if (c < ' ' || c > '~') c = '?';
    std::fprintf(stderr, "Formula with errors: %s\n", start.c_str());
}

} // namespace

unsigned CSyntaxNode::GetType() const { return node_->getType(node_); }

const char* CSyntaxNode::GetText() const {
    const ANTLR3_STRING* const text = node_->getText(node_);
    return text ? reinterpret_cast<const char*>(text->chars) : "";
}

unsigned CSyntaxNode::GetChildCount() const { return node_->getChildCount(node_); }

CSyntaxNode CSyntaxNode::GetChild(unsigned index) const {
    return CSyntaxNode(static_cast<pANTLR3_BASE_TREE>(node_->getChild(node_, index)));
}

// The order of the members matters, because each one uses the one before it.
struct CSyntaxTree::CRecognizer {
    explicit CRecognizer(char* text)
        // "formula" is the name of the stream.
        : input(antlr3StringStreamNew(reinterpret_cast<pANTLR3_UINT8>(text), ANTLR3_ENC_8BIT,
                                      static_cast<ANTLR3_UINT32>(Core::StringLength(text)),
                                      reinterpret_cast<pANTLR3_UINT8>(const_cast<char*>("formula")))),
          lexer(FormulaLexerNew(input.get())),
          tokens(antlr3CommonTokenStreamSourceNew(ANTLR3_SIZE_HINT, TOKENSOURCE(lexer))),
          parser(FormulaParserNew(tokens.get())) {
        const auto& lexerState = *lexer->pLexer->rec->state;
        const auto& parserState = *parser->pParser->rec->state;
        lexer->pLexer->rec->displayRecognitionError = CountError;
        parser->pParser->rec->displayRecognitionError = CountError;
        // `expression` is the rule of the grammar that describes a whole formula.
        if (!IsNestedTooDeep(*tokens)) root = parser->expression(parser.get()).tree;
        if (lexerState.errorCount + parserState.errorCount > 0) ReportErrors(text);
    }

    TAntlrPointer<ANTLR3_INPUT_STREAM> input;
    TAntlrPointer<FormulaLexer> lexer;
    TAntlrPointer<ANTLR3_COMMON_TOKEN_STREAM> tokens;
    TAntlrPointer<FormulaParser> parser;
    pANTLR3_BASE_TREE root = nullptr;
};

CSyntaxTree::CSyntaxTree(const char* text)
    : recognizer_(text ? std::make_unique<CRecognizer>(const_cast<char*>(text)) : nullptr) {}

CSyntaxTree::~CSyntaxTree() = default;

bool CSyntaxTree::IsValid() const {
    return recognizer_ && recognizer_->root && recognizer_->parser->pParser->rec->state->errorCount == 0;
}

CSyntaxNode CSyntaxTree::GetRoot() const { return CSyntaxNode(recognizer_->root); }

} // namespace Ardel::Math

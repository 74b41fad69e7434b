// The syntax tree of a formula, created by the generated parser in SkinEngine/Formula.
#pragma once

#include <memory>

struct ANTLR3_BASE_TREE_struct;

namespace Ardel::Math {

// A node's type is one of the token constants in FormulaParser.h, and its text is a part of the formula.
class CSyntaxNode {
public:
    explicit CSyntaxNode(ANTLR3_BASE_TREE_struct* node) : node_(node) {}
    unsigned GetType() const;
    const char* GetText() const;
    unsigned GetChildCount() const;
    CSyntaxNode GetChild(unsigned index) const;

private:
    ANTLR3_BASE_TREE_struct* node_;
};

// The formula's text must outlive the tree, and the tree must outlive its nodes and their texts.
class CSyntaxTree {
public:
    explicit CSyntaxTree(const char* text);
    ~CSyntaxTree();

    // Characters that can't occur in a formula are skipped; the rest must be a valid formula.
    bool IsValid() const;
    CSyntaxNode GetRoot() const;

private:
    struct CRecognizer;
    std::unique_ptr<CRecognizer> recognizer_;
};

} // namespace Ardel::Math

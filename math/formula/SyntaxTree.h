// What the generated recognizer makes of the text of a formula.
#pragma once

#include <memory>

struct ANTLR3_BASE_TREE_struct;

namespace Ardel::Math {

// The types are the token constants of the generated parser; texts are as written.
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

// Nodes and their texts live as long as the tree, and the tree no longer than the text.
class CSyntaxTree {
public:
    explicit CSyntaxTree(const char* text);
    ~CSyntaxTree();

    // Characters that belong to no token are skipped; what remains must be a formula.
    bool IsValid() const;
    CSyntaxNode GetRoot() const;

private:
    struct CRecognizer;
    std::unique_ptr<CRecognizer> recognizer_;
};

} // namespace Ardel::Math

// The grammar of formulas in skins and data models. The build generates a parser from this file, which other
// code uses through math/formula/SyntaxTree.h.
grammar Formula;

options {
    language = C;
    output = AST;
    ASTLabelType = pANTLR3_BASE_TREE;
}

tokens {
    PARAM;
    NEGATE;
}

expression
    : logicalExpression EOF!
    ;

logicalExpression
    : booleanAndExpression (OR^ booleanAndExpression)*
    ;

booleanAndExpression
    : equalityExpression (AND^ equalityExpression)*
    ;

equalityExpression
    : relationalExpression ((EQUALS^ | NOTEQUALS^) relationalExpression)*
    ;

relationalExpression
    : additiveExpression ((LTH^ | LTEQ^ | GT^ | GTEQ^) additiveExpression)*
    ;

additiveExpression
    : multiplicativeExpression ((PLUS^ | MINUS^) multiplicativeExpression)*
    ;

multiplicativeExpression
    : powerExpression ((MULT^ | DIV^ | MOD^) powerExpression)*
    ;

powerExpression
    : unaryExpression (POW^ unaryExpression)*
    ;

// A sign binds tighter than a power: -2^2 is 4. It can't be repeated: --2 is invalid.
unaryExpression
    : NOT^ primaryExpression
    | MINUS primaryExpression -> ^(NEGATE primaryExpression)
    | primaryExpression
    ;

primaryExpression
    : OPEN! logicalExpression CLOSE!
    | value
    ;

value
    : INTEGER
    | FLOAT
    | DATETIME
    | BOOLEAN
    | STRING
    | function
    | parameter
    ;

function
    : IDENT OPEN (logicalExpression (COMMA logicalExpression)*)? CLOSE -> ^(IDENT logicalExpression*)
    ;

parameter
    : IDENT -> ^(PARAM IDENT)
    ;

STRING : '\'' (EscapeSequence | ~('\u0000'..'\u001f' | '\'' | '\\'))* '\'';

OR : '||' | 'or';
AND : '&&' | 'and';
EQUALS : '=' | '==';
NOTEQUALS : '!=' | '<>';
LTH : '<';
LTEQ : '<=';
GT : '>';
GTEQ : '>=';
PLUS : '+';
MINUS : '-';
MULT : '*';
DIV : '/';
MOD : '%';
POW : '^';
NOT : '!' | 'not';

INTEGER : ('0'..'9')+;
FLOAT : ('0'..'9')* '.' ('0'..'9')+;
DATETIME : '#' (~'#')* '#';
BOOLEAN : 'true' | 'false';

// A name may contain the index of a collection item: voices[0].gain or voices[*].gain. Any other "[" ends it.
IDENT
    : (Word ((Index)=> Index)? | '$') ((Word | '0'..'9') ((Index)=> Index)? | '$' | '.')*
    ;

fragment Word : 'a'..'z' | 'A'..'Z' | '_';
fragment Index : '[' (('0'..'9')+ | '*') ']';
fragment EscapeSequence : '\\' ('n' | 'r' | 't' | '\'' | '\\' | UnicodeEscape);
fragment UnicodeEscape : 'u' HexDigit HexDigit HexDigit HexDigit;
fragment HexDigit : '0'..'9' | 'a'..'f' | 'A'..'F';

OPEN : '(';
CLOSE : ')';
COMMA : ',';

WS : (' ' | '\t' | '\n' | '\f' | '\r') { $channel = HIDDEN; };

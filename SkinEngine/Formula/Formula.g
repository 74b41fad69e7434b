// The formulas of skins and data models. The tool makes the lexer and the parser from this
// file at each build; SyntaxTree.h shows their result to the rest of the system.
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

// A sign binds tighter than a power and takes no second sign: -2^2 is 4.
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

// Items of a collection count as part of the name: voices[0].gain, voices[*].gain. Any other
// bracket ends it.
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

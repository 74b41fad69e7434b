// Tests the elements with which skin authors shorten their files: variables, repeats, definitions, templates.
#include "tests/SkinEngine/parser/Diary.h"

#include "SkinEngine/parser/AttributeReaders.h"
#include "SkinEngine/parser/ParseReport.h"
#include "SkinEngine/parser/Variables.h"

#include <cmath>

namespace Ardel::AppEngine {

namespace {

struct CCase {
    const char* content;
    const char* elements;
    const char* errors = "";
    const char* warnings = "";
    bool succeedsDespiteErrors = false;
};

void Check(std::initializer_list<CCase> cases) {
    for (const CCase& c : cases) {
        SCOPED_TRACE(c.content);
        CDiary diary;
        EXPECT_EQ(diary.Parse(c.content), c.elements);
        EXPECT_EQ(diary.GetErrors(), c.errors);
        EXPECT_EQ(diary.GetWarnings(), c.warnings);
        EXPECT_EQ(diary.succeeded, !*c.errors || c.succeedsDespiteErrors);
    }
}

} // namespace

TEST(SkinLanguage, ReplacesVariables) {
    Containers::CNamedAttributes variables;
    for (const auto& [name, value] : {std::pair("x", "1"), {"a", "1"}, {"b", "2"}, {"nested", "$x$"}})
        variables.SetAttribute(name, value);
    for (const auto& [text, expected] : {std::pair("a$x$b", "a1b"),
                                         {"$y$", "$y$"},
                                         {"$x$$x$", "11"},
                                         {"$y$x$", "$y1"},
                                         {"$a$b$", "12"},
                                         {"$a$b$.", "12."},
                                         {"$nested$", "$x$"},
                                         {"$X$", "$X$"},
                                         {"$", "$"},
                                         {"$$", "$$"},
                                         {"", ""}}) {
        Core::CCharString result = text;
        EXPECT_EQ(ReplaceVariables(variables, result, '$'), std::string(text) != expected);
        EXPECT_STREQ(result.GetString(), expected) << text;
    }
}

TEST(SkinLanguage, SetsVariables) {
    Check({
        {"<VARIABLE id='w' value='10'/><TEXT a='$w$px'/>", "<TEXT a=10px></TEXT>"},
        {"<VARIABLE id='w' formula='2*3' value='x'/><TEXT a='$w$'/>", "<TEXT a=6></TEXT>"},
        {"<VARIABLE id='w' formula='1/3'/><TEXT a='$w$'/>", "<TEXT a=0.33333333333333331483></TEXT>"},
        {"<VARIABLE id='w' value='1'/><VARIABLE id='w' formula='2+'/><TEXT a='$w$'/>", "<TEXT a=1></TEXT>",
         "w:'2+' is an invalid formula.",
         "w variable already in use. New definition will overwrite previous one."},
        {"<VARIABLE id='w' value='1'/><VARIABLE id='w' value='2' override='true'/><TEXT a='$w$'/>",
         "<TEXT a=2></TEXT>"},
        {"<VARIABLE value='1'/>", "", "mandatory id for VARIABLE attribute empty or missing"},
        {"<TEXT a='$_SYSTEM_TYPE_$ $_PROCESSOR_ARCHITECTURE_$$_PROGRAM_FILES_PATH_X64_$'/>",
         "<TEXT a=Windows x86></TEXT>"},
    });
}

TEST(SkinLanguage, LocalVariablesEndWithTheirScope) {
    Check({
        {"<ROW><LOCAL_VARIABLE id='w' value='1'/><TEXT a='$w$'/></ROW><TEXT a='$w$'/>",
         "<ROW><TEXT a=1></TEXT></ROW><TEXT a=$w$></TEXT>"},
        {"<VARIABLE id='w' value='0'/><ROW><LOCAL_VARIABLE id='w' value='1' override='true'/></ROW>"
         "<TEXT a='$w$'/>",
         "<ROW></ROW><TEXT a=1></TEXT>"},
        {"<REPEAT count='2'><TEXT a='$w$'/><LOCAL_VARIABLE id='w' value='1'/></REPEAT>",
         "<TEXT a=$w$></TEXT><TEXT a=$w$></TEXT>"},
        {"<TEMPLATE id='T'><LOCAL_VARIABLE id='w' value='1'/><TEXT a='$w$'/></TEMPLATE><T/><TEXT a='$w$'/>",
         "<TEXT a=1></TEXT><TEXT a=$w$></TEXT>"},
    });
}

TEST(SkinLanguage, RepeatsTheContentOfAnElement) {
    Check({
        {"<REPEAT count='2'><TEXT a='r$index$'/></REPEAT>", "<TEXT a=r0></TEXT><TEXT a=r1></TEXT>"},
        {"<REPEAT count='4/2' start='1' index_name='i'><TEXT a='$i$'/></REPEAT>",
         "<TEXT a=1></TEXT><TEXT a=2></TEXT>"},
        {"<REPEAT index_list='a;;b ' count='9'><TEXT a='$index$'/></REPEAT>",
         "<TEXT a=a></TEXT><TEXT a=></TEXT><TEXT a=b ></TEXT>", "",
         "REPEAT: index_list attribute overrides count attribute"},
        {"<REPEAT><TEXT/></REPEAT><REPEAT count='-3'><TEXT/></REPEAT>", ""},
        {"<REPEAT count='x y'><TEXT/></REPEAT>", "", "Line 1:'x y' is an invalid formula."},
        {"<REPEAT count='2'><REPEAT count='2' index_name='j'><TEXT a='$index$$j$'/></REPEAT><ROW/></REPEAT>",
         "<TEXT a=00></TEXT><TEXT a=01></TEXT><ROW></ROW><TEXT a=10></TEXT><TEXT a=11></TEXT><ROW></ROW>"},
        {"<REPEAT count='2' start='2147483647'><TEXT a='$index$'/></REPEAT>",
         "<TEXT a=2147483647></TEXT><TEXT a=2147483648></TEXT>"},
    });
}

TEST(SkinLanguage, DefinesElements) {
    Check({
        {"<DEFINE><T base_type='TEXT' a='1' b='2'/></DEFINE><T b=''/>",
         "<TEXT a=1 b= base_type=TEXT></TEXT>"},
        {"<DEFINE><T base_type='TEXT' a='1'/><U base_type='T' b='2'/></DEFINE><U/>",
         "<TEXT a=1 b=2 base_type=T></TEXT>"},
        {"<DEFINE><T base_type='TEXT'><ROW base_type='KNOB'/></T></DEFINE><ROW/>", "<ROW></ROW>",
         "ROW: you cannot redefine reserved elements. Please choose another name for your definition"},
        {"<DEFINE><T/></DEFINE>", "",
         "T: invalid definition, the mandatory 'base_type' attribute is not defined", "", true},
        {"<DEFINE><T base_type='T'/></DEFINE>", "",
         "T: base_type cannot be the same as the defined element name.", "", true},
        {"<DEFINE><T base_type='U'/><U base_type='T'/></DEFINE><T/>", "",
         "U: base_type leads back to the element that is being defined (circular definition).", "", true},
        {"<DEFINE><T base_type='TEXT'/><T base_type='ROW'/></DEFINE><T/>", "<ROW base_type=ROW></ROW>", "",
         "T: this element has already been defined. The new definition overrides the previous one."},
        {"<DEFINE><T base_type='ROW'/></DEFINE><T><UNDEFINE><T/></UNDEFINE></T><T/>",
         "<ROW base_type=ROW></ROW>"},
        // The end tags of KNOB and TEXT, inside DEFINE and UNDEFINE, don't reach the handlers.
        {"<ROW><DEFINE><KNOB base_type='TEXT'/></DEFINE><UNDEFINE><TEXT/></UNDEFINE></ROW>", "<ROW></ROW>",
         "KNOB: you cannot redefine reserved elements. Please choose another name for your definition"},
    });
}

TEST(SkinLanguage, InstantiatesTemplates) {
    Check({
        {"<TEMPLATE id='T' w='10'><TEXT a='$w$ $v$'/></TEMPLATE><T/><T w='20' v='1'/>",
         "<TEXT a=10 $v$></TEXT><TEXT a=20 1></TEXT>"},
        {"<TEMPLATE id='T'><ROW><TEXT/><TEMPLATE_INNER_CONTENT/><TEXT a='$a$'/></ROW><TEXT b=''/></TEMPLATE>"
         "<T a='1'><KNOB/><T a='2'/></T>",
         "<ROW><TEXT></TEXT><KNOB></KNOB><ROW><TEXT></TEXT><TEXT a=2></TEXT></ROW><TEXT b=></TEXT>"
         "<TEXT a=1></TEXT></ROW><TEXT b=></TEXT>"},
        {"<TEMPLATE id='T'><ROW a='1'><ROW a='2'><ROW "
         "a='3'><TEMPLATE_INNER_CONTENT><TEXT/></TEMPLATE_INNER_CONTENT>"
         "<TEXT a='3'/></ROW><TEXT a='2'/></ROW><TEXT a='1'/></ROW><TEXT a='0'/></TEMPLATE><T><KNOB/></T>",
         "<ROW a=1><ROW a=2><ROW a=3><KNOB></KNOB><TEXT a=3></TEXT></ROW><TEXT a=2></TEXT></ROW>"
         "<TEXT a=1></TEXT></ROW><TEXT a=0></TEXT>"},
        {"<TEMPLATE id='T'><TEXT/></TEMPLATE><T><KNOB/></T>", "<TEXT></TEXT><KNOB></KNOB>"},
        {"<TEMPLATE id='T'><REPEAT count='2'><TEMPLATE_INNER_CONTENT/></REPEAT></TEMPLATE><T><KNOB/></T>",
         "<KNOB></KNOB><KNOB></KNOB>"},
        {"<TEMPLATE id='T'><TEMPLATE id='U'><ROW><TEMPLATE_INNER_CONTENT/></ROW></TEMPLATE>"
         "<TEXT><TEMPLATE_INNER_CONTENT/></TEXT></TEMPLATE><T><U><KNOB/></U></T>",
         "<TEXT><ROW><KNOB></KNOB></ROW></TEXT>"},
        {"<DEFINE><D base_type='T' w='5'/></DEFINE><TEMPLATE id='T'><TEXT a='$w$'/></TEMPLATE><D/>",
         "<TEXT a=5></TEXT>"},
        {"<TEMPLATE id='T'/><REPEAT count='300'><T/></REPEAT><TEXT/>", "<TEXT></TEXT>"},
        {"<TEMPLATE id='T'><TEMPLATE_INNER_CONTENT/></TEMPLATE><REPEAT count='300'><T/></REPEAT><TEXT/>",
         "<TEXT></TEXT>"},
        {"<TEMPLATE id='T'><TEXT/></TEMPLATE><TEMPLATE id='T'><ROW/></TEMPLATE><T/>", "<TEXT></TEXT>",
         "'T': template already defined."},
        {"<ROW><TEMPLATE><TEXT/></TEMPLATE></ROW>", "<ROW></ROW>",
         "id attribute missing in template definition."},
    });
}

TEST(SkinLanguage, ReadsAttributes) {
    Containers::CNamedAttributes a;
    for (const auto& [name, value] : {std::pair("px", "12px"),
                                      {"word", "px"},
                                      {"big", "3000000000"},
                                      {"half", " 0.5"},
                                      {"comma", "0,5"},
                                      {"nan", "nan"},
                                      {"huge", "1e300"},
                                      {"color", "#FF8000"},
                                      {"long", "#1122334455"},
                                      {"red", "red"},
                                      {"path", "a\\\\b/c.png"},
                                      {"flag", "true"}})
        a.SetAttribute(name, value);
    EXPECT_EQ(GetAttributeAsInt(a, "px", 7), 12);
    EXPECT_EQ(GetAttributeAsInt(a, "word", 7), 7);
    EXPECT_EQ(GetAttributeAsInt(a, "none", 7), 7);
    EXPECT_EQ(GetAttributeAsInt(a, "big", 7), INT32_MAX);
    EXPECT_EQ(GetAttributeAsDouble(a, "half", 7), 0.5);
    EXPECT_EQ(GetAttributeAsDouble(a, "comma", 7), 0);
    EXPECT_EQ(GetAttributeAsDouble(a, "nan", 7), 7);
    EXPECT_TRUE(std::isfinite(GetAttributeAsFloat(a, "huge", 7)));
    EXPECT_EQ(GetAttributeAsColor(a, "color", {}), (Graphics::CColor{255, 128, 0}));
    EXPECT_EQ(GetAttributeAsColor(a, "long", {}), (Graphics::CColor{255, 255, 255}));
    EXPECT_EQ(GetAttributeAsColor(a, "red", {1, 2, 3}), (Graphics::CColor{1, 2, 3}));
    EXPECT_EQ(*GetAttributeAsPath(a, "path", "/skin"), "/skin/a/b/c.png");
    EXPECT_EQ(GetAttributeAsPath(a, "none", "/skin"), std::nullopt);
    EXPECT_TRUE(IsAttributeEqual(a, "flag", "true"));
    EXPECT_FALSE(IsAttributeEqual(a, "flag", "True") || IsAttributeEqual(a, "none", ""));
}

TEST(SkinLanguage, FindsThePicturesOfWidgetStates) {
    const CTestFolder folder;
    for (const char* name : {"knob.png", "knob_hover.png", "knob_mask.png", "knob_hover_mask.png", "pad.png"})
        folder.Write(name, "");
    CDiary diary;
    std::string found;
    const auto show = [&](const std::optional<Core::CCharString>& path) {
        found += (path ? std::string(path->GetString()).substr(folder.At("").size()) : "-") + " ";
    };
    diary.parser.RegisterStartElementHandler("KNOB", [&](const CSkinParser::Attributes& a) {
        CSkinParser& parser = diary.parser;
        show(parser.FindStateFile(a, {"image", "_hover"}));
        show(parser.FindStateFile(a, {"image", "_pushed"}));
        show(parser.FindSuffixedStateFile(a, {"image", "_hover"}, {"_mask"}));
        show(parser.FindSuffixedStateFile(a, {"image"}, {"_mouse", "_mask"}));
        show(parser.GetAttributePathWithSuffix(a, "image", "_x", "_y"));
        return true;
    });
    EXPECT_TRUE(diary.parser.ParseFile(
        folder
            .Write("main.xml", "<MODEL><KNOB image='knob.png'/><KNOB image='pad.png' image_hover='new.png'/>"
                               "<KNOB/></MODEL>")
            .c_str()));
    EXPECT_EQ(found, "knob_hover.png knob.png knob_hover_mask.png knob_mask.png knob_y.png "
                     "new.png pad.png - - pad_y.png - - - - - ");
}

TEST(SkinLanguage, ReportsMessagesToTheUser) {
    CoreUtilities::CMemMessageLog log;
    log.Log(Core::MessageInformation, "i", 0);
    EXPECT_FALSE(CreateParseReport(log, true, false));
    EXPECT_EQ(CreateParseReport(log, false, true)->text,
              "Information logged during skin parsing:\n- i\n- Skin parsing successful");
    log.Clear();
    log.Log(Core::MessageWarning, "w", 0);
    log.Log(Core::MessageInformation, "i", 0);
    EXPECT_EQ(CreateParseReport(log, true, false)->text,
              "There were warnings while parsing the skin:\n- warning: w");
    EXPECT_FALSE(CreateParseReport(log, false, false));
    log.Log(Core::MessageError, "e", 0);
    const auto report = CreateParseReport(log, true, false);
    EXPECT_STREQ(report->title, "Skin Parsing Error");
    EXPECT_EQ(report->text, "There were errors while parsing the skin:\n- warning: w\n- error: e");
}

} // namespace Ardel::AppEngine

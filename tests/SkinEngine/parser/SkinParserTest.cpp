#include "tests/SkinEngine/parser/Diary.h"

#include "foundation/serialization/MemDataObject.h"

#include <chrono>
#include <clocale>
#include <thread>

namespace Ardel::AppEngine {

TEST(SkinParser, CallsTheHandlersOfElements) {
    CDiary diary;
    EXPECT_EQ(diary.Parse("<ROW a='1' b='\xC3\xA9&#x1F3B5;'>text<TEXT/></ROW><!-- no --><NEW><KNOB/></NEW>"),
              "<ROW a=1 b=\xC3\xA9\xF0\x9F\x8E\xB5><TEXT></TEXT></ROW><KNOB></KNOB>");
    EXPECT_TRUE(diary.succeeded);
    EXPECT_EQ(diary.GetInfo(), "Skipping 'NEW': unknown tag");
    EXPECT_FALSE(diary.parser.ParseString(nullptr));
}

TEST(SkinParser, ContinuesAfterAnElementHasFailed) {
    CDiary diary;
    diary.parser.RegisterStartElementHandler("TEXT", [](const auto&) { return false; });
    EXPECT_EQ(diary.Parse("<TEXT/><ROW/>"), "</TEXT><ROW></ROW>")
        << "the end handler is called even if the start handler has failed";
    EXPECT_FALSE(diary.succeeded);
    diary.Register("TEXT");
    diary.Parse("<TEXT/>");
    EXPECT_TRUE(diary.succeeded) << "an earlier failure has no effect on the next parse";
}

TEST(SkinParser, RequiresTheNameOfTheRootElement) {
    CDiary diary;
    diary.parser.SetRootElement("MODEL");
    EXPECT_EQ(diary.Parse("<ROW/><MODEL><TEXT/></MODEL><KNOB/>"), "<ROW></ROW><TEXT></TEXT><KNOB></KNOB>");
    EXPECT_FALSE(diary.succeeded);
    EXPECT_EQ(diary.GetErrors(), "Invalid file: 'MODEL' is reserved for root element");

    diary.parser.SetRootElement("SKIN");
    diary.Parse("<TEXT/>");
    EXPECT_EQ(diary.text, "<TEXT></TEXT>");
    EXPECT_EQ(diary.GetErrors(), "Invalid file: root element must be 'SKIN'");
}

TEST(SkinParser, ReportsTheFileAndLineOfSyntaxErrors) {
    const CTestFolder folder;
    CDiary diary;
    const std::string main =
        folder.Write("main.xml", "<MODEL>\n<INCLUDE file='parts\\broken.xml'/><KNOB/></MODEL>");
    folder.Write("parts/broken.xml", "<ROW>\n\n<TEXT></ROW>");
    EXPECT_FALSE(diary.parser.ParseFile(main.c_str()));
    EXPECT_EQ(diary.GetErrors().find("Fatal error line 3: "), 0) << diary.GetErrors();
    EXPECT_NE(diary.GetErrors().find(" (parts/broken.xml)"), std::string::npos) << diary.GetErrors();
    EXPECT_EQ(diary.text, "<MODEL><ROW><TEXT></TEXT></ROW><KNOB></KNOB></MODEL>")
        << "the open elements of the broken file are closed before main.xml continues";

    diary.log.Clear();
    EXPECT_FALSE(diary.parser.ParseFile("/nowhere/x.xml"));
    EXPECT_EQ(diary.GetErrors(), "/nowhere/x.xml: file does not exist");
    diary.log.Clear();
    EXPECT_FALSE(diary.parser.ParseFile("/dev/zero"));
    EXPECT_EQ(diary.GetErrors(), "/dev/zero: file cannot be read");
    EXPECT_FALSE(diary.parser.ParseFile(folder.Write("empty.xml", "").c_str()));
}

TEST(SkinParser, IncludesFilesFromTheFolderOfTheTopLevelFile) {
    const CTestFolder folder;
    CDiary diary;
    const std::string main =
        folder.Write("main.xml", "<MODEL><INCLUDE file='a/One.xml'/><INCLUDE_ONCE file='two.xml'/>"
                                 "<INCLUDE_ONCE file='two.xml'/><INCLUDE file='two.xml'/></MODEL>");
    folder.Write("a/one.xml", "<ROW><INCLUDE file='two.xml'/></ROW>");
    folder.Write("two.xml", "<TEXT/>");
    EXPECT_TRUE(diary.parser.ParseFile(main.c_str())) << diary.GetErrors();
    EXPECT_EQ(diary.text, "<MODEL><ROW><TEXT></TEXT></ROW><TEXT></TEXT><TEXT></TEXT></MODEL>");
    EXPECT_STREQ(diary.parser.GetRootFolder(), "");
}

TEST(SkinParser, StopsFilesThatIncludeThemselvesEndlessly) {
    const CTestFolder folder;
    CDiary diary;
    const std::string endless =
        folder.Write("ring.xml", "<MODEL><INCLUDE file='ring2.xml'/><INCLUDE file='ring2.xml'/></MODEL>");
    folder.Write("ring2.xml", "<ROW><INCLUDE file='ring.xml'/></ROW>");
    EXPECT_FALSE(diary.parser.ParseFile(endless.c_str()));
    EXPECT_EQ(diary.GetErrors(), endless + ": file includes itself");

    diary.log.Clear();
    const std::string counted = folder.Write(
        "count.xml",
        "<ROW><VARIABLE id='n' formula='$n$-1' override='true'/>"
        "<REPEAT count='$n$'><REPEAT count='$n$'><INCLUDE file='count.xml'/></REPEAT></REPEAT></ROW>");
    diary.text.clear();
    diary.parser.SetVariable("n", "2");
    EXPECT_TRUE(diary.parser.ParseFile(counted.c_str())) << diary.GetErrors();
    EXPECT_EQ(diary.text, "<ROW><ROW></ROW></ROW>") << "a file may include itself if that comes to an end";
}

TEST(SkinParser, ReportsTheLineOfAnInvalidCharacter) {
    CDiary diary;
    const std::string latin = "<MODEL>" + std::string(80, '\n') + "<TEXT a='\xFC'/></MODEL>";
    EXPECT_FALSE(diary.parser.ParseString(latin.c_str()));
    EXPECT_EQ(diary.GetErrors().find("Fatal error line 81: "), 0) << diary.GetErrors();
    diary.text.clear();
    const std::string declared = "<?xml version='1.0'\nencoding='ISO-8859-1'?>\n" + latin;
    EXPECT_TRUE(diary.parser.ParseString(declared.c_str())) << diary.GetErrors();
    EXPECT_EQ(diary.text, "<MODEL><TEXT a=\xC3\xBC></TEXT></MODEL>");
}

TEST(SkinParser, OpensFilesThatTheXmlLibraryOnlyWarnsAbout) {
    CDiary diary;
    EXPECT_TRUE(diary.parser.ParseString("<?xml version='1.0' encoding='UTF-16'?><MODEL/>"))
        << diary.GetErrors();
    EXPECT_NE(diary.GetWarnings(), "");
}

TEST(SkinParser, RefusesExternalAndHugeEntities) {
    const CTestFolder folder;
    CDiary diary;
    const std::string secret = folder.Write("secret.xml", "<TEXT/>");
    // Nothing listens at this address. An attempt to read the DTD would be reported as an error.
    EXPECT_TRUE(diary.parser.ParseString("<!DOCTYPE MODEL SYSTEM 'http://127.0.0.1:9/x'><MODEL/>"))
        << diary.GetErrors();
    EXPECT_FALSE(diary.parser.ParseString(
        ("<!DOCTYPE MODEL [<!ENTITY e SYSTEM '" + secret + "'>]><MODEL>&e;</MODEL>").c_str()));
    EXPECT_NE(diary.GetErrors().find("external entities are not read"), std::string::npos)
        << diary.GetErrors();
    EXPECT_EQ(diary.text.find("TEXT"), std::string::npos);

    diary.text.clear();
    EXPECT_TRUE(diary.parser.ParseString("<!DOCTYPE MODEL [<!ENTITY own 'yes'>]><MODEL a='&own;'/>"));
    EXPECT_EQ(diary.text, "<MODEL a=yes></MODEL>");

    std::string laughs = "<!DOCTYPE MODEL [<!ENTITY a0 'ha'>";
    for (int i = 1; i < 40; ++i) {
        const std::string last = "&a" + std::to_string(i - 1) + ";";
        laughs += "<!ENTITY a" + std::to_string(i) + " '" + last + last + "'>";
    }
    EXPECT_FALSE(diary.parser.ParseString((laughs + "]><MODEL a='&a39;'/>").c_str()));

    // Long entities, and those that are used within the DTD, can't expand to huge texts either.
    const std::string length(100'000, 'x');
    EXPECT_FALSE(diary.parser.ParseString(
        ("<!DOCTYPE MODEL [<!ENTITY long '" + length + "'>]><MODEL a='&long;'/>").c_str()));
    EXPECT_NE(diary.GetErrors().find("entity is too long: 'long'"), std::string::npos);
    std::string doubled = "<!DOCTYPE MODEL [<!ENTITY % a0 ''>";
    for (int i = 1; i < 40; ++i) {
        const std::string last = "&#37;a" + std::to_string(i - 1) + ";";
        doubled += "<!ENTITY % a" + std::to_string(i) + " '" + last + last + "'>";
    }
    EXPECT_FALSE(diary.parser.ParseString((doubled + "%a39;]><MODEL/>").c_str()));
}

TEST(SkinParser, RefusesHugeFiles) {
    const CTestFolder folder;
    const std::string huge = folder.Write("huge.xml", "<MODEL/>");
    std::filesystem::resize_file(huge, 65 << 20); // a sparse file, which takes no disk space
    for (const std::string& file :
         {huge, folder.Write("top.xml", "<MODEL><INCLUDE file='huge.xml'/></MODEL>")}) {
        CDiary diary;
        EXPECT_FALSE(diary.parser.ParseFile(file.c_str()));
        EXPECT_NE(diary.GetErrors().find("huge.xml: file is too large"), std::string::npos)
            << diary.GetErrors();
    }
}

TEST(SkinParser, StopsTemplatesAndRepeatsThatExpandTooFar) {
    CDiary diary;
    const auto start = std::chrono::steady_clock::now();
    diary.Parse("<TEMPLATE id='R'><R/><R/></TEMPLATE><R/>");
    EXPECT_FALSE(diary.succeeded);
    EXPECT_EQ(diary.GetWarnings(),
              "Recursion detected: 'R has been recursively instantiated more than 256 times.");
    diary.Parse("<TEMPLATE id='R'><TEMPLATE_INNER_CONTENT/><R/><R/></TEMPLATE><R/>");
    EXPECT_FALSE(diary.succeeded);
    diary.Parse("<TEMPLATE id='R'><R/></TEMPLATE><R/>");
    EXPECT_FALSE(diary.succeeded);
    diary.Parse("<TEMPLATE id='A'><B/><A/></TEMPLATE><TEMPLATE id='B'><A/><B/></TEMPLATE><A/>");
    EXPECT_FALSE(diary.succeeded);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(3));

    std::string doubled = "<TEMPLATE id='T0'/>";
    for (int i = 1; i < 40; ++i) {
        const std::string last = "<T" + std::to_string(i - 1) + "/>";
        doubled += "<TEMPLATE id='T" + std::to_string(i) + "'>" + last + last + "</TEMPLATE>";
    }
    diary.Parse(doubled + "<REPEAT count='2147483647'><T39/></REPEAT>");
    EXPECT_EQ(diary.GetErrors().substr(diary.GetErrors().find(':')), ": too many elements");

    diary.Parse("<VARIABLE id='a' value='ha'/><REPEAT count='99'>"
                "<VARIABLE id='a' value='$a$$a$' override='true'/></REPEAT><TEXT a='$a$'/>");
    EXPECT_LT(diary.text.size(), 3'000'000u);

    diary.Parse("<VARIABLE id='a' value='ha'/><REPEAT count='19'>"
                "<VARIABLE id='a' value='$a$$a$' override='true'/></REPEAT>"
                "<REPEAT count='1000000'><UNDEFINE a='$a$'/></REPEAT>");
    EXPECT_EQ(diary.GetErrors(), "UNDEFINE: too many elements");

    diary.Parse("<VARIABLE id='a' value='ha'/><REPEAT count='18'>"
                "<VARIABLE id='a' value='$a$$a$' override='true'/></REPEAT>"
                "<REPEAT count='900'><UNDEFINE a='$a$'/></REPEAT>" // uses up nearly all elements
                "<REPEAT count='5000'><VARIABLE id='b' formula='$index$+0.5' override='true'/></REPEAT>");
    EXPECT_EQ(diary.GetErrors(), "VARIABLE: too many elements")
        << "a formula counts as several elements, because parsing it takes long";
}

TEST(SkinParser, RefusesElementsThatAreNestedTooDeeply) {
    CDiary diary;
    std::string deep;
    for (int i = 0; i < 20000; ++i)
        deep += "<ROW>";
    for (int i = 0; i < 20000; ++i)
        deep += "</ROW>";
    diary.Parse(deep);
    EXPECT_EQ(diary.GetErrors(), "ROW: elements are nested too deeply");
    EXPECT_EQ(diary.text.size(), 999 * 11 + 15u);
    diary.Parse("<TEMPLATE id='T'>" + deep + "</TEMPLATE><T/><REPEAT count='1'>" + deep + "</REPEAT>");
    EXPECT_FALSE(diary.succeeded);
    diary.Parse(
        "<TEMPLATE id='T'><ROW><ROW><ROW><ROW><ROW><T/></ROW></ROW></ROW></ROW></ROW></TEMPLATE><T/>");
    EXPECT_FALSE(diary.succeeded);
    std::string repeats;
    for (int i = 0; i < 300; ++i)
        repeats += "<REPEAT count='1'>";
    repeats += "<TEXT/>";
    for (int i = 0; i < 300; ++i)
        repeats += "</REPEAT>";
    EXPECT_EQ(diary.Parse(repeats), "<TEXT></TEXT>");
}

TEST(SkinParser, RecordsTheContentOfAnElement) {
    CDiary diary;
    std::unique_ptr<IParsedTemplate> recording;
    std::string note;
    diary.parser.RegisterStartElementHandler("KNOB", [&](const CSkinParser::Attributes& attributes) {
        EXPECT_TRUE(diary.parser.StartRecording(std::make_unique<Containers::CNamedAttributes>(attributes)));
        EXPECT_FALSE(diary.parser.StartRecording());
        return true;
    });
    diary.parser.RegisterEndElementHandler("KNOB", [&] {
        std::unique_ptr<Containers::CNamedAttributes> kept;
        recording = diary.parser.StopRecording(&kept);
        note = kept->GetAttribute("id");
        return true;
    });
    EXPECT_EQ(diary.Parse(
                  "<TEMPLATE id='T'><TEXT x='$x$'/><TEMPLATE_INNER_CONTENT/></TEMPLATE>"
                  "<VARIABLE id='v' value='5'/>"
                  "<KNOB id='k'><T x='$v$'><KNOB/></T><VARIABLE id='v' value='$i$'/><ROW a='$v$$i$'/></KNOB>"
                  "<ROW a='$v$'/>"),
              "<ROW a=5></ROW>");
    EXPECT_EQ(note, "k");
    ASSERT_TRUE(recording);
    EXPECT_EQ(diary.parser.StopRecording(), nullptr);

    diary.Register("KNOB");
    diary.text.clear();
    Containers::CNamedAttributes parameters;
    parameters.SetAttribute("i", "7");
    const CSkinParser::CParseScope parse(diary.parser);
    EXPECT_EQ(recording->Instantiate(parameters, diary.parser), nullptr);
    EXPECT_EQ(diary.text, "<TEXT x=5></TEXT><KNOB></KNOB><ROW a=57></ROW>");
}

TEST(SkinParser, KnowsTheCurrentElementAndLine) {
    CDiary diary;
    std::string names;
    diary.parser.RegisterStartElementHandler("TEXT", [&](const auto&) {
        names +=
            std::string(diary.parser.GetCurrentElement()) + std::to_string(diary.parser.GetCurrentLine());
        return true;
    });
    diary.Parse(
        "<DEFINE><LABEL base_type='TEXT'/></DEFINE>\n<LABEL/><REPEAT count='1'><TEXT/><ROW/>\n</REPEAT>");
    EXPECT_EQ(names, "LABEL2TEXT3");
    EXPECT_EQ(diary.parser.GetCurrentLine(), 0);
}

TEST(SkinParser, PassesItsPathsToAnotherParser) {
    const CTestFolder folder;
    CDiary diary;
    Serialization::CMemDataObject state;
    diary.parser.RegisterStartElementHandler(
        "TEXT", [&](const auto&) { return diary.parser.GetPublicState().SerializeTo(state); });
    EXPECT_TRUE(diary.parser.ParseFile(folder.Write("main.xml", "<MODEL><TEXT/></MODEL>").c_str()));
    folder.Write("part.xml", "<ROW/>");

    CDiary other;
    EXPECT_TRUE(other.parser.GetPublicState().DeSerializeFrom(state));
    EXPECT_EQ(other.parser.GetCurrentFile(), folder.At("main.xml"));
    other.Parse("<INCLUDE file='part.xml'/>");
    EXPECT_TRUE(other.succeeded) << other.GetErrors();
    EXPECT_FALSE(other.parser.GetPublicState().DeSerializeFrom(Serialization::CMemDataObject()));
}

TEST(SkinParser, KeepsHandlersUntilReset) {
    CDiary diary;
    diary.Parse("<ROW/>");
    EXPECT_EQ(diary.Parse("<ROW/>"), "<ROW></ROW>");
    EXPECT_FALSE(diary.parser.RegisterEndElementHandler(nullptr, nullptr));
    diary.parser.Reset();
    diary.Parse("<ROW/><REPEAT count='1'><TEXT/></REPEAT>");
    EXPECT_EQ(diary.text, "");
    EXPECT_EQ(diary.GetInfo(), "Skipping 'MODEL': unknown tag\nSkipping 'ROW': unknown tag\n"
                               "Skipping 'TEXT': unknown tag");
}

// Plug-ins parse their models on one thread while an editor opens on another.
TEST(SkinParserThreads, ParsesOnSeveralThreads) {
    const std::string locale = std::setlocale(LC_ALL, nullptr);
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([] {
            for (int round = 0; round < 50; ++round) {
                CDiary diary;
                EXPECT_EQ(diary.Parse("<VARIABLE id='v' formula='1/4'/><ROW a='$v$'/>"),
                          "<ROW a=0.25></ROW>");
            }
        });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(std::setlocale(LC_ALL, nullptr), locale);
}

} // namespace Ardel::AppEngine

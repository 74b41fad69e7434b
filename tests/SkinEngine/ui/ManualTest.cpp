#include "SkinEngine/model/ModelElements.h"
#include "SkinEngine/ui/SkinUIFactory.h"
#include "tests/SkinEngine/ui/Gallery.h"

#include <pugixml.hpp>

#include <climits>
#include <set>
#include <sstream>

namespace Ardel::AppEngine {

namespace {

// Records which attributes the program tries to read.
class CRecordingAttributes final : public Containers::CNamedAttributes {
public:
    CRecordingAttributes(const Containers::IConstNamedAttributes& attributes,
                         std::set<std::string>& attributesRead)
        : CNamedAttributes(attributes), namesRead_(attributesRead) {}
    const char* GetAttribute(const char* name) const override {
        namesRead_.insert(name);
        return CNamedAttributes::GetAttribute(name);
    }

private:
    std::set<std::string>& namesRead_;
};

class CRecordingParser final : public CSkinParser {
public:
    using CSkinParser::CSkinParser;
    bool StartElement(const char* name, Containers::INamedAttributes& attributes) override {
        CRecordingAttributes recorder(attributes, attributesRead[name]);
        return CSkinParser::StartElement(name, recorder);
    }
    std::map<std::string, std::set<std::string>> attributesRead; // the key is the element
};

constexpr char EveryElement[] = R"(<SKIN id="SKIN" width="100" height="100" background_image="picture.png">
  <PARAM id="p" max="2"/><STRING id="t"/><CURVE id="c"/><FORMULA_SURFACE id="s" formula="x*y"/>
  <PROPERTY id="q"/><ACTION id="a" type="OpenUrl"/>
  <PARAM id="PARAM"/><CURVE id="CURVE"/><STRING id="STRING"/><PROPERTY id="PROPERTY"/>
  <FORMULA_PARAM id="FORMULA_PARAM" formula="1"/><FORMULA_CURVE id="FORMULA_CURVE" formula="x"/>
  <FORMULA_SURFACE id="FORMULA_SURFACE" formula="x"/>
  <CURVE_VALUE_PARAM id="CURVE_VALUE_PARAM" curve_id="c" x_param_id="p"/>
  <SURFACE_VALUE_PARAM id="SURFACE_VALUE_PARAM" surface_id="s" x_param_id="p" y_param_id="p"/>
  <PARAM_ANIMATOR id="PARAM_ANIMATOR" param_id="p"/>
  <CURVE_FROM_PARAM_OVER_TIME id="CURVE_FROM_PARAM_OVER_TIME" param_id="p"/>
  <SURFACE_FROM_CURVE_OVER_TIME id="SURFACE_FROM_CURVE_OVER_TIME" curve_id="c"/>
  <FUNCTION_INVOKE_ACTION id="FUNCTION_INVOKE_ACTION" function="OpenUrl" arg_url="'x'"/>
  <PERSISTENT_PARAMS object_ids="p"/><PERSISTENT_OBJECTS object_ids="t"/><EXPOSED_OBJECTS object_ids="p"/>
  <PARAM_LINK id="PARAM_LINK" from="p" to="PARAM"/><PARAM_LINK from="p" to="PARAM" formula="x"/>
  <PARAM_TO_STRING_LINK id="PARAM_TO_STRING_LINK" from="p" to="t"/>
  <PARAM_ANIMATED_LINK id="PARAM_ANIMATED_LINK" from="p" to="PARAM"/>
  <CURVE_LINK id="CURVE_LINK" from="c" to="CURVE"/><STRING_LINK id="STRING_LINK" from="t" to="STRING"/>
  <PROPERTY_LINK id="PROPERTY_LINK" from="q" to="PROPERTY"/>
  <PARAM_CONNECTION id="PARAM_CONNECTION" id1="p" id2="PARAM"/>
  <PARAM_MULTI_LINK id="PARAM_MULTI_LINK" from="p" to="PARAM" trigger_min="0" trigger_max="1"/>
  <CURVE_MULTI_LINK id="CURVE_MULTI_LINK" from="c" to="CURVE"/>
  <STRING_MULTI_LINK id="STRING_MULTI_LINK" from="t" to="STRING"/>

  <COLUMN id="COLUMN"/><ROW id="ROW"/><LAYER_STACK id="LAYER_STACK"/><CELL id="CELL"/>
  <TABLE id="TABLE"><TABLE_ROW height="1"><CELL/></TABLE_ROW></TABLE>
  <IMAGE_GROUP_BOX id="IMAGE_GROUP_BOX"/><IMAGE id="IMAGE"/>
  <TEXT id="TEXT" value="x"/><TEXT string_id="t"/><TEXT_FIELD id="TEXT_FIELD" string_id="t"/>
  <TEXT_EDIT_BOX id="TEXT_EDIT_BOX" string_id="t"/>
  <CELL><TOOLTIP string_id="t"/><TOOLTIP text="x"/><PARAM_TOOLTIP param_id="p"/></CELL>
  <LOAD_FONT file="font.ttf"/>
  <IMAGE_PARAM_BUTTON id="IMAGE_PARAM_BUTTON" param_id="p"/>
  <INVISIBLE_PARAM_BUTTON id="INVISIBLE_PARAM_BUTTON" param_id="p"/>
  <IMAGE_PARAM_TOGGLE_SWITCH id="IMAGE_PARAM_TOGGLE_SWITCH" param_id="p"/>
  <INVISIBLE_PARAM_TOGGLE_SWITCH id="INVISIBLE_PARAM_TOGGLE_SWITCH" param_id="p"/>
  <IMAGE_PARAM_MENU_BUTTON id="IMAGE_PARAM_MENU_BUTTON" param_id="p"/>
  <INVISIBLE_PARAM_MENU_BUTTON id="INVISIBLE_PARAM_MENU_BUTTON" param_id="p"/>
  <IMAGE_ACTION_BUTTON id="IMAGE_ACTION_BUTTON" action_id="a"/>
  <INVISIBLE_ACTION_BUTTON id="INVISIBLE_ACTION_BUTTON" action="a"/>
  <IMAGE_PARAM_KNOB id="IMAGE_PARAM_KNOB" param_id="p"/>
  <IMAGE_PARAM_SLIDER id="IMAGE_PARAM_SLIDER" param_id="p"/>
  <IMAGE_PARAM_METER id="IMAGE_PARAM_METER" param_id="p"/>
  <IMAGE_PARAM_LINEAR_METER id="IMAGE_PARAM_LINEAR_METER" param_id="p"/>
  <XYZ_PARAM_SCRATCH_PAD id="XYZ_PARAM_SCRATCH_PAD" x_param_id="p" y_param_id="p" z_param_id="p"/>
  <XYZ_IMAGE_PARAM_JOYSTICK id="XYZ_IMAGE_PARAM_JOYSTICK" x_param_id="p" y_param_id="p" z_param_id="p"/>
  <XY_PARAM_PAD id="XY_PARAM_PAD" x_param_id="p" y_param_id="p"/>
  <XY_ZOOM_SELECT_PAD id="XY_ZOOM_SELECT_PAD" x_param_id="p" y_param_id="p" x_zoom_param_id="p"
    y_zoom_param_id="p" x_offset_param_id="p" y_offset_param_id="p"/>
  <PARAM_TEXT id="PARAM_TEXT" param_id="p"/><PARAM_TEXT_EDIT_BOX id="PARAM_TEXT_EDIT_BOX" param_id="p"/>
  <PARAM_TEXT_CONTROL id="PARAM_TEXT_CONTROL" param_id="p"/>
  <GRID id="GRID" x_param_info_id="p.info" y_param_info_id="p.info"/>
  <RULER id="RULER" param_info_id="p.info"/><COLOR_SCALE id="COLOR_SCALE" param_info_id="p.info"/>
  <RULER param_info_id="p.info" orientation="vertical"/>
  <CURVE_GRAPH id="CURVE_GRAPH" curve_id="c"/>
  <XY_CURVES_GRAPH id="XY_CURVES_GRAPH" x_curve_id="c" y_curve_id="c"/>
  <CURVE_GRID id="CURVE_GRID" curve_id="c"/><CURVE_XSCALE id="CURVE_XSCALE" curve_id="c"/>
  <CURVE_YSCALE id="CURVE_YSCALE" curve_id="c"/>
  <SURFACE_COLORMAP_2DPLOT id="SURFACE_COLORMAP_2DPLOT" surface_id="s"/>
  <CURVE_OVER_TIME_COLOR_MAP id="CURVE_OVER_TIME_COLOR_MAP" curve_id="c"/>
  <VIEW_3D id="VIEW_3D" width="10" height="10" persistent_viewpoint="true">
    <COLOR_SURFACE_3D id="COLOR_SURFACE_3D" surface_id="s"/>
    <XY_CURVES_3D id="XY_CURVES_3D" x_curve_id="c" y_curve_id="c"/>
    <GRID_3D id="GRID_3D" x_param_info_id="p.info" y_param_info_id="p.info" z_param_info_id="p.info"/>
  </VIEW_3D>
  <POPUP_MENU id="POPUP_MENU"><MENU_ITEM action_id="a" checked_param_id="p"/></POPUP_MENU>
  <MODEL/>
  <COLLECTION id="COLLECTION" count="1"><CELL/></COLLECTION>
  <FOREACH id="FOREACH" collection_id="COLLECTION"><CELL/></FOREACH>
  <ACTION id="DisplayFileOpenDialog" type="DisplayFileOpenDialog" file_path_string_id="t"/>
  <ACTION id="DisplayFolderSelectDialog" type="DisplayFolderSelectDialog" file_path_string_id="t"/>
  <ACTION id="DisplayMessageBox" type="DisplayMessageBox" button0="" button1="" button2="" button3=""/>
  <ACTION id="OpenUrl" type="OpenUrl"/>
  <INCLUDE_ONCE file="x.xml"/><INCLUDE file="x.xml"/>
  <DEFINE><X base_type="CELL"/></DEFINE><UNDEFINE><X/></UNDEFINE><TEMPLATE id="Y"/>
  <VARIABLE id="v" formula="1"/><VARIABLE id="w" value="1"/><VARIABLE id="w" override="true"/>
  <LOCAL_VARIABLE id="w" override="true" value="1"/>
  <REPEAT count="1"/><SCRIPT src="x"/>
</SKIN>)";

// The attributes and properties of an element, each with its range, for example "0 or 1". The range is empty
// for properties that aren't parameters, and for attributes that skins can't use as properties.
using CRows = std::map<std::string, std::string>;
using CElements = std::map<std::string, CRows>;

std::string DescribeRange(const DataModel::IConstCaptureParam& param) {
    const auto& info = param.GetInfo();
    const auto write = [&](double value) -> std::string {
        if (value == 1e6) return "1,000,000"; // a stream would write 1e+06
        std::ostringstream text;
        text << value;
        return text.str();
    };
    if (info.GetType() == DataModel::Objects::ParamBoolean) return "0 or 1";
    if (info.GetMax() >= INT_MAX) return "from " + write(info.GetMin());
    if (info.GetType() == DataModel::Objects::ParamContinuous || info.GetMax() - info.GetMin() > 3)
        return write(info.GetMin()) + " to " + write(info.GetMax());
    std::string range;
    for (double value = info.GetMin(); value <= info.GetMax(); ++value)
        range += (range.empty() ? "" : ", ") + write(value) + " " +
                 info.GetValueToText().ValueToText(value).GetString();
    return range;
}

void LoadChapter(const char* name, pugi::xml_document& chapter) {
    const auto folder = std::filesystem::path(__FILE__).parent_path() / "../../../builds/manual";
    ASSERT_TRUE(chapter.load_file((folder / name).c_str())) << name;
}

// Reads the range of each attribute and property or, with kind="default", the value that applies without it.
CElements ReadManual(const char* kind = "range") {
    pugi::xml_document manual;
    LoadChapter("elements.html", manual);
    const auto addRows = [kind](const pugi::xml_node& from, const std::string& prefix, CRows& rows) {
        for (const pugi::xml_node& row : from.children()) {
            if (row.name() != std::string("attribute") && row.name() != std::string("property")) continue;
            std::string name = row.attribute("name").value();
            if (const size_t star = name.find('*'); star != std::string::npos) name.replace(star, 1, prefix);
            rows[name] = row.attribute(kind).value();
        }
    };
    CElements elements;
    for (const auto& found : manual.select_nodes("//element")) {
        const pugi::xml_node element = found.node();
        CRows& rows = elements[element.attribute("name").value()];
        std::istringstream shares(element.attribute("shares").value());
        for (std::string share; shares >> share;) {
            const size_t open = share.find('(');
            const std::string prefix =
                open == std::string::npos ? "" : share.substr(open + 1, share.size() - open - 2);
            const std::string group = "//group[@name='" + share.substr(0, open) + "']";
            EXPECT_TRUE(manual.select_node(group.c_str())) << group;
            addRows(manual.select_node(group.c_str()).node(), prefix, rows);
        }
        addRows(element, "", rows);
    }
    return elements;
}

// A default such as "the middle", "inherited" or "text_color" can't be written as a value.
bool IsValue(const std::string& text) {
    return !text.empty() && text != "\u2013" && text.find(' ') == text.npos && text.find('_') == text.npos &&
           text != "inherited" && text != "color" && text != "margin" && text != "spacing" && text != "*";
}

// Returns the value of a parameter whose attribute has this text. The range may name it, as in "0 left, 1
// right".
std::optional<double> FindValue(const std::string& text, const std::string& range) {
    if (text == "true" || text == "false") return text == "true";
    double number = 0;
    if (Core::ParseDouble(text.c_str(), number) == static_cast<int>(text.size())) return number;
    const size_t at = range.find(" " + text);
    if (at == range.npos || at == 0) return std::nullopt;
    return range[at - 1] - '0';
}

} // namespace

class ManualTest : public Gallery {
protected:
    // Loads a skin that contains every element, and finds out which attributes and properties they have.
    CElements ReadProgram() {
        CoreUtilities::CMemMessageLog log;
        CRecordingParser parser(log);
        const auto read = [&](const std::string& file) {
            EXPECT_TRUE(Open("")) << report;
            CSkinUIFactory factory(log, parser, skin);
            EXPECT_TRUE(factory.PreParse(file.c_str()));
            skin.GetSkinModel().GetUsedNames().AddUsedName("*");
            EXPECT_TRUE(factory.Parse(file.c_str()));
        };
        read(folder.Write("plain.xml", "<SKIN/>"));
        folder.Write("x.xml", "<CELL/>");
        std::filesystem::copy("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf", folder.At("font.ttf"));
        EXPECT_TRUE(platform::headless::SavePng({1, 1, {0}}, folder.At("picture.png")));
        read(folder.Write("every.xml", EveryElement));
        CSkinModel model(nullptr, nullptr, &log);
        CSkinModelFactory(log, parser, model).ParseString("<MODEL/>", true);
        for (const auto& entry : log.GetEntries())
            if (entry.type == Core::MessageError) ADD_FAILURE() << entry.text.GetString();

        CElements elements;
        for (const auto& [element, names] : parser.attributesRead) {
            CRows& rows = elements[element];
            for (const std::string& name : names)
                // Every attribute for a picture has variants with these endings.
                if (!name.ends_with("_mask") && !name.ends_with("_mouse")) rows[name];
        }
        const auto& objects = skin.GetSkinModel().GetObjects();
        objects.ForEach([&](const char* id, Runtime::IDynamicObject& object) {
            const std::string name = id;
            const size_t dot = name.find('.');
            const auto element = elements.find(name.substr(0, dot));
            if (dot == std::string::npos || element == elements.end()) return;
            // Every parameter has these properties, so the manual doesn't list them for each one.
            for (const char* const suffix :
                 {".info", ".x_info", ".y_info", ".z_info", ".default", ".min", ".max"})
                if (name.ends_with(suffix)) return;
            auto* const param = Runtime::Query<DataModel::IConstCaptureParam>(object);
            std::string range = param ? DescribeRange(*param) : "";
            if (param && !Runtime::Query<DataModel::ICaptureParam>(object)) range += ", read-only";
            if (Runtime::Query<DataModel::IConstCaptureString>(object) &&
                !Runtime::Query<DataModel::ICaptureString>(object))
                range = "read-only";
            element->second[name.substr(dot + 1)] = range;
        });
        return elements;
    }
};

TEST_F(ManualTest, ListsEveryElementWithItsAttributesAndProperties) {
    const CElements manual = ReadManual();
    CElements program = ReadProgram();
    for (const auto elements : {ModelObjectElements, ModelLinkElements})
        for (const CModelElement& element : elements) {
            EXPECT_TRUE(program.contains(element.name)) << element.name;
            // The program reads these two for every element, even where they have no effect.
            for (const char* const name : {"persistent", "exposed"})
                if (const auto found = manual.find(element.name);
                    found != manual.end() && !found->second.contains(name))
                    program[element.name].erase(name);
        }
    // These are read, too, but have no effect.
    program["EXPOSED_OBJECTS"].erase("param_ids");
    program["COLLECTION"].erase("exposed");
    program["MENU_ITEM"].erase("action");
    program["XY_PARAM_PAD"].erase("z_param_id");
    program.erase("X"); // defined by DEFINE in EveryElement

    for (const auto& [element, rows] : program) {
        const auto found = manual.find(element);
        if (found == manual.end()) {
            ADD_FAILURE() << element << ": missing in the manual";
            continue;
        }
        for (const auto& [name, range] : rows) {
            const auto row = found->second.find(name);
            if (row == found->second.end())
                ADD_FAILURE() << element << "." << name << ": missing in the manual; range: " << range;
            else
                EXPECT_EQ(row->second, range) << element << "." << name;
        }
        for (const auto& [name, range] : found->second)
            EXPECT_TRUE(rows.contains(name)) << element << "." << name << ": only in the manual";
    }
    for (const auto& [element, rows] : manual)
        EXPECT_TRUE(program.contains(element) || element == "TEMPLATE_INNER_CONTENT")
            << element << ": only in the manual";
}

TEST_F(ManualTest, StatesTheDefaultsOfParameters) {
    ReadProgram();
    const CElements ranges = ReadManual();
    const std::string skinText = EveryElement;
    int checked = 0;
    for (const auto& [element, defaults] : ReadManual("default"))
        for (const auto& [name, text] : defaults) {
            const std::string id = element + "." + name;
            auto* const param =
                skin.GetSkinModel().GetObjects().Find<DataModel::IConstCaptureParam>(id.c_str());
            // EveryElement sets other values for some attributes.
            const size_t start = std::min(skinText.find("id=\"" + element + "\""), skinText.size());
            const bool isWritten =
                skinText.substr(start, skinText.find('>', start) - start).find(" " + name + "=") !=
                std::string::npos;
            const auto value = FindValue(text, ranges.at(element).at(name));
            if (!param || text.empty() || isWritten || !value) continue;
            EXPECT_EQ(param->GetValue(), *value) << id;
            ++checked;
        }
    EXPECT_GT(checked, 700);
}

TEST_F(ManualTest, WritingADefaultHasNoEffect) {
    const CElements manual = ReadManual("default");
    const auto writeDefaults = [&](const CGalleryElement& element) {
        std::string attributes;
        for (const auto& [name, value] : manual.at(element.name))
            if (IsValue(value) && !element.Has(name)) attributes += name + "=\"" + value + "\" ";
        return attributes;
    };
    if (ShowAll(writeDefaults).pixels == ShowAll().pixels) return;
    ADD_FAILURE() << "see below which elements differ";
    for (const CGalleryElement& element : GalleryElements)
        EXPECT_TRUE(Show(element.Write(writeDefaults(element))).pixels == Show(element.Write()).pixels)
            << element.name << " " << writeDefaults(element);
}

namespace {

struct CChoice {
    std::string name;
    std::string text; // the attribute's text
    double value;     // the same for the parameter with this name
};

// Chooses a value that differs from the default.
std::optional<CChoice> ChooseOther(const std::string& name, const std::string& range,
                                   const std::string& normal) {
    if (normal.empty()) return std::nullopt; // it has no attribute
    // For some elements, these attributes have another effect as well, or none.
    for (const char* const other : {"width", "height", "h_margin", "v_margin", "reflow"})
        if (name == other) return std::nullopt;
    if (range == "0 or 1" && normal == "horizontal") return CChoice{name, "vertical", 1};
    if (range == "0 or 1" && normal == "true") return CChoice{name, "false", 0};
    if (range == "0 or 1") return CChoice{name, "true", 1};
    if (range.starts_with("0 left") || range.starts_with("0 top"))
        return CChoice{name, range.substr(2, range.find(',') - 2), 0};
    if (range == "0 to 1") return CChoice{name, "0.5", 0.5};
    if (range == "1 to 10") return CChoice{name, "2", 2};
    if (range == "from 0" || range == "-100 to 100" || range == "0 to 100") return CChoice{name, "12", 12};
    return std::nullopt;
}

} // namespace

// Each element gets its attributes in several rounds, so that they can't all hide each other.
TEST_F(ManualTest, AttributesAndTheirParametersHaveTheSameEffect) {
    constexpr size_t rounds = 6;
    const CElements ranges = ReadManual(), defaults = ReadManual("default");
    std::map<std::string, std::vector<CChoice>> choices[rounds]; // the key is the element
    std::string ids;
    for (const CGalleryElement& element : GalleryElements) {
        size_t round = element.name.size();
        for (const auto& [name, normal] : defaults.at(element.name)) {
            const auto choice = ChooseOther(name, ranges.at(element.name).at(name), normal);
            if (!choice || element.Has(name)) continue;
            choices[++round % rounds][element.name].push_back(*choice);
            ids += (ids.empty() ? "" : ";") + element.GetId() + "." + name;
        }
    }
    const auto normal = ShowAll({}, "<EXPOSED_OBJECTS object_ids=\"" + ids + "\"/>");
    std::vector<platform::headless::Picture> pictures;
    for (auto& round : choices)
        for (const bool isNormal : {false, true}) {
            for (const CGalleryElement& element : GalleryElements)
                for (const CChoice& choice : round[element.name]) {
                    auto& param = GetParam((element.GetId() + "." + choice.name).c_str());
                    param.SetValue(isNormal ? param.GetInfo().GetDefaultValue() : choice.value);
                }
            if (isNormal)
                EXPECT_TRUE(TakePicture().pixels == normal.pixels);
            else
                pictures.push_back(TakePicture());
        }
    for (size_t i = 0; i < rounds; ++i) {
        std::string written;
        const auto write = [&](const CGalleryElement& element) {
            std::string attributes;
            for (const CChoice& choice : choices[i][element.name])
                attributes += choice.name + "=\"" + choice.text + "\" ";
            written += element.name + " " + attributes + "\n";
            return attributes;
        };
        EXPECT_TRUE(ShowAll(write).pixels == pictures[i].pixels) << written;
    }
}

// The examples use objects that a plug-in provides. The test declares others with the same names.
TEST_F(ManualTest, ExamplesLoadWithoutErrors) {
    pugi::xml_document chapter;
    LoadChapter("skins.html", chapter);
    std::string plugin = "<STRING id=\"current_preset.name\"/>";
    for (int i = 0; i < 9; ++i)
        plugin += "<PARAM id=\"dsp.input" + std::to_string(i) + "\" max=\"100\"/>";
    for (const char* const action : {"OpenPresetsMenu", "NextPreset"})
        plugin += std::string("<ACTION type=\"OpenUrl\" id=\"") + action + "\"/>";

    const auto examples = chapter.select_nodes("//pre[@class]"); // the others are incomplete
    EXPECT_GT(examples.size(), 5u);
    for (const auto& example : examples) {
        std::string text = example.node().child_value();
        const bool isWhole = text.starts_with("<SKIN") || text.starts_with("<MODEL");
        if (isWhole) text = text.substr(text.find('>') + 1, text.rfind("</") - text.find('>') - 1);
        EXPECT_TRUE(Open(plugin + text, "width=\"300\" height=\"100\" show_info=\"false\"")) << text;
        EXPECT_EQ(report, "") << text;
    }
}

} // namespace Ardel::AppEngine

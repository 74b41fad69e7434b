#include "SkinEngine/model/ModelElements.h"
#include "SkinEngine/ui/SkinUIFactory.h"
#include "tests/SkinEngine/ui/SkinStage.h"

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
    const auto write = [&](double value) {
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

CElements ReadManual() {
    pugi::xml_document manual;
    LoadChapter("elements.html", manual);
    const auto addRows = [](const pugi::xml_node& from, const std::string& prefix, CRows& rows) {
        for (const pugi::xml_node& row : from.children()) {
            if (row.name() != std::string("attribute") && row.name() != std::string("property")) continue;
            std::string name = row.attribute("name").value();
            if (const size_t star = name.find('*'); star != std::string::npos) name.replace(star, 1, prefix);
            rows[name] = row.attribute("range").value();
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

} // namespace

class ManualTest : public SkinStage {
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

// The examples use objects that a plug-in provides. The test declares others with the same names.
TEST_F(ManualTest, ExamplesLoadWithoutErrors) {
    pugi::xml_document chapter;
    LoadChapter("skins.html", chapter);
    std::string plugin = "<STRING id=\"current_preset.name\"/>";
    for (int i = 0; i < 9; ++i)
        plugin += "<PARAM id=\"dsp.input" + std::to_string(i) + "\" max=\"100\"/>";
    for (const char* const action : {"OpenPresetsMenu", "NextPreset"})
        plugin += std::string("<ACTION type=\"OpenUrl\" id=\"") + action + "\"/>";

    const auto examples = chapter.select_nodes("//pre");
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

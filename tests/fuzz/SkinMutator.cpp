// Lets the fuzzer insert whole skin elements, not only random bytes. All elements share a few names. So some
// names are defined twice, some elements refer to themselves, and links change properties of other elements.
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <iterator>
#include <random>
#include <span>
#include <string>
#include <string_view>
#include <vector>

extern "C" size_t LLVMFuzzerMutate(uint8_t* data, size_t size, size_t maxSize);

namespace {

using namespace std::string_view_literals;

// A piece of a skin. These placeholders in its text are replaced by random values:
//   %P %C %S %T %K %W   the name of a new parameter, curve, surface, string, collection or anything else
//   %p %c %s %t %k %w   the name of such an object, which may not exist; %p can also be a property
//   %#                  a number
//   %_                  another value of an attribute, often an empty one
//   %+                  up to three more parts
struct CPart {
    const char* text;
    const char* properties; // other elements can use them as "id.property"
};

constexpr CPart ModelParts[] = {
    {"<PARAM id='%P' max='%#' default='%#'/>", "min max default"},
    {"<PARAM id='%P' type='integer' min='%#' max='%#' persistent='true'/>", "min max default"},
    {"<STRING id='%T' default='x' persistent='true'/>", ""},
    {"<CURVE id='%C' y_max='%#' persistent='true'/>", ""},
    {"<FORMULA_PARAM id='%P' formula='%p+%p*%#'/>", "min max default"},
    {"<FORMULA_PARAM id='%P' formula='%c(%p)'/>", "min max default"},
    {"<FORMULA_CURVE id='%C' formula='x*%p+%c(x)'/>", ""},
    {"<FORMULA_SURFACE id='%S' formula='x+y*%p'/>", ""},
    {"<CURVE_VALUE_PARAM id='%P' curve_id='%c' x_param_id='%p'/>", ""},
    {"<SURFACE_VALUE_PARAM id='%P' surface_id='%s' x_param_id='%p' y_param_id='%p'/>", ""},
    {"<CURVE_FROM_PARAM_OVER_TIME id='%C' param_id='%p' duration_ms='%#'/>", "paused refresh_time_ms"},
    {"<SURFACE_FROM_CURVE_OVER_TIME id='%S' curve_id='%c'/>", "paused refresh_time_ms"},
    {"<PARAM_ANIMATOR id='%P' param_id='%p' duration_ms='0'/>", "enabled refresh_time_ms"},
    {"<PARAM_LINK id='%W' from='%p' to='%p'/>", "reverse enabled mode"},
    {"<PARAM_LINK id='%W' from='%p' to='%p' normalized='true' mode='diff'/>", "reverse enabled mode"},
    {"<PARAM_CONNECTION id='%W' id1='%p' id2='%p'/>", "reverse enabled mode"},
    {"<PARAM_CONNECTION id='%W' id1='%p' id2='%p' constraint='false' normalized='true'/>",
     "reverse enabled mode"},
    {"<PARAM_ANIMATED_LINK id='%W' from='%p' to='%p' duration_ms='0'/>", "enabled refresh_time_ms"},
    {"<PARAM_MULTI_LINK id='%W' from='%p;%p' to='%p;%p' normalized='true'/>", "reverse enabled"},
    {"<PARAM_TO_STRING_LINK id='%W' from='%p' to='%t'/>", "enabled"},
    {"<STRING_MULTI_LINK id='%W' from='%t;%t' to='%t' separator='-'/>", "enabled"},
    {"<CURVE_LINK id='%W' from='%c' to='%c'/>", "enabled"},
    {"<CURVE_MULTI_LINK id='%W' from='%c;%c' to='%c' mux_function='+'/>", "enabled"},
    {"<REPEAT count='%#'>%+</REPEAT>", ""},
    {"<COLLECTION id='%K' count='%#' max_count='9'>%+</COLLECTION>", "count"},
    {"<COLLECTION id='%K' count='1' min_count='1' max_count='3' persistent='true'>%+</COLLECTION>", "count"},
    {"<FOREACH id='%K' collection_id='%k;%k'>%+</FOREACH>", "count"},
    {"<PERSISTENT_OBJECTS object_ids='%p;%k'/>", ""},
};

constexpr char Cell[] = "width height visible h_offset v_offset h_margin spacing flex display layout_type";
constexpr char Control[] = "value value value zoom offset reverse positions_count pushed visible opacity";

constexpr CPart WidgetParts[] = {
    {"<ROW id='%W'>%+</ROW>", Cell},
    {"<COLUMN id='%W'>%+</COLUMN>", Cell},
    {"<LAYER_STACK id='%W' width='%#'>%+</LAYER_STACK>", Cell},
    {"<CELL id='%W' width='%#' height='%#'>%+</CELL>", Cell},
    {"<TABLE id='%W'><TABLE_ROW>%+</TABLE_ROW></TABLE>", Cell},
    {"<INVISIBLE_PARAM_BUTTON id='%W' param_id='%p' width='20' height='20'/>", Control},
    {"<INVISIBLE_PARAM_TOGGLE_SWITCH id='%W' param_id='%p' width='20' height='20'/>", Control},
    {"<INVISIBLE_PARAM_MENU_BUTTON id='%W' param_id='%p' width='20' height='20'/>", Control},
    {"<INVISIBLE_ACTION_BUTTON id='%W' action_id='%w' width='20' height='20'>%+</INVISIBLE_ACTION_BUTTON>",
     "pushed visible"},
    {"<XY_PARAM_PAD id='%W' x_param_id='%p' y_param_id='%p' width='30' height='30'/>", "x_value y_value"},
    {"<XY_ZOOM_SELECT_PAD id='%W' x_zoom_param_id='%p' x_offset_param_id='%p' width='30' height='30'/>",
     "x_zoom_value"},
    {"<PARAM_TEXT id='%W' param_id='%p'/>", "visible width"},
    {"<PARAM_TEXT_CONTROL id='%W' param_id='%p'/>", Control},
    {"<PARAM_TEXT_EDIT_BOX id='%W' param_id='%p' width='40'/>", "visible opacity focus"},
    {"<TEXT id='%W' string_id='%t'/>", "visible width"},
    {"<TEXT_EDIT_BOX id='%W' string_id='%t' width='40'><PARAM_TOOLTIP param_id='%p'/></TEXT_EDIT_BOX>",
     "visible opacity focus"},
    {"<GRID id='%W' x_param_info_id='%p.info' width='30' height='30'/>", Cell},
    {"<RULER id='%W' param_info_id='%p.info' width='30' height='30'/>", Cell},
    {"<CURVE_GRAPH id='%W' curve_id='%c' width='30' height='30'/>", "x_zoom y_offset positions_count width"},
    {"<SURFACE_COLORMAP_2DPLOT id='%W' surface_id='%s' width='20' height='20'/>", "x_zoom y_offset width"},
    {"<IMAGE id='%W' image='%_' cursor='%_'/>", Cell},
    {"<IMAGE_PARAM_KNOB id='%W' param_id='%p' image='%_' images_count='%#'/>", Control},
    {"<IMAGE_PARAM_SLIDER id='%W' param_id='%p' image='%_' thumb_image='%_'/>", Control},
    {"<TEXT id='%W' value='A wide text' font_size='%#' width='%#' fit_text='abbreviate'/>", Cell},
    {"<TOOLTIP text='A tip' font_size='%#' delay_ms='0'/>", ""},
    {"<INVISIBLE_PARAM_BUTTON id='%W' param_id='%p' width='%#' height='%#' opacity='0.9' "
     "buffered='%_'>%+</INVISIBLE_PARAM_BUTTON>",
     Control},
    {"<VIEW_3D id='%W' width='%#' height='%#'><COLOR_SURFACE_3D surface_id='%s'/></VIEW_3D>", Cell},
    {"<POPUP_MENU id='%W'>%+</POPUP_MENU>", ""},
    {"<MENU_ITEM id='%W' name='n' action_id='%w' checked_param_id='%p'/>", ""},
};

class CSkinWriter {
public:
    CSkinWriter(std::string skin, unsigned seed) : skin_(std::move(skin)), random_(seed) {}

    const std::string& Get() const { return skin_; }
    bool IsSkin() const { return HasWidgets() || skin_.find("<MODEL") != std::string::npos; }

    void Edit() {
        const unsigned choice = RandomBelow(8);
        if (choice < 4)
            Insert(WritePart(0));
        else if (choice < 5)
            Insert(WriteChain());
        else if (choice < 7)
            ReplaceAttributeValue();
        else
            RemoveElement();
    }

private:
    unsigned RandomBelow(size_t count) { return static_cast<unsigned>(random_() % count); }
    template <class List>
    auto& Pick(const List& list) {
        return *(std::begin(list) + RandomBelow(std::size(list)));
    }
    bool HasWidgets() const { return skin_.find("<SKIN") != std::string::npos; }

    // Returns the positions of all tags after the root's opening tag, including its closing tag.
    std::vector<size_t> FindTags() const {
        std::vector<size_t> tags;
        size_t root = skin_.find(HasWidgets() ? "<SKIN" : "<MODEL");
        while ((root = skin_.find('<', root + 1)) != std::string::npos)
            tags.push_back(root);
        return tags;
    }

    void Insert(const std::string& text) {
        if (const auto tags = FindTags(); !tags.empty()) skin_.insert(Pick(tags), text);
    }

    // Removes a random tag if it is an element without content.
    void RemoveElement() {
        const auto tags = FindTags();
        if (tags.empty()) return;
        const size_t start = Pick(tags), end = skin_.find('>', start);
        if (end != std::string::npos && skin_[end - 1] == '/') skin_.erase(start, end + 1 - start);
    }

    void ReplaceAttributeValue() {
        const auto tags = FindTags();
        if (tags.empty()) return;
        const size_t start = skin_.find_first_of("'\"", Pick(tags));
        if (start == std::string::npos) return;
        const size_t end = skin_.find(skin_[start], start + 1);
        if (end == std::string::npos) return;
        skin_.replace(start + 1, end - start - 1, Write(Pick("####__pppcstkW"sv), 0));
    }

    std::string WritePart(int depth) {
        const bool widget = HasWidgets() && RandomBelow(2) == 0;
        const CPart& part = widget ? Pick(WidgetParts) : Pick(ModelParts);
        std::string text;
        for (const char* c = part.text; *c; ++c)
            text += *c == '%' ? Write(*++c, depth) : std::string(1, *c);
        return text;
    }

    // Writes 30 groups of elements, each of which refers to the previous group, often more than once. If the
    // work doubles with each group, the program runs out of time or memory.
    std::string WriteChain() {
        inChain_ = true;
        std::string steps;
        for (unsigned i = RandomBelow(3); i < 3; ++i)
            steps += WritePart(1);
        inChain_ = false;
        return "<REPEAT count='30'><VARIABLE id='j' formula='$index$+1' override='true'/>" + steps +
               "</REPEAT>";
    }

    std::string Write(char what, int depth) {
        static constexpr const char* numbers[] = {"0",   "1", "1",   "2",  "3",   "-1",
                                                  "0.5", "7", "1e9", "50", "3000"};
        static constexpr const char* others[] = {"", "", "", ".", "x", "true", "50%"};
        if (what == '#') return Pick(numbers);
        if (what == '_') return Pick(others);
        if (what == '+') {
            std::string parts;
            for (unsigned i = depth < 2 ? RandomBelow(4) : 0; i > 0; --i)
                parts += WritePart(depth + 1);
            return parts;
        }
        const bool isNew = what < 'a';
        if (inChain_)
            return static_cast<char>(what | 0x20) +
                   std::string(isNew || RandomBelow(4) == 0 ? "$j$" : "$index$");
        if (what == 'p' && RandomBelow(3) == 0) return WriteProperty();
        if (RandomBelow(12) == 0) what = Pick("pcstkw"sv); // usually the name of an object of the wrong kind
        const std::string name = {static_cast<char>(what | 0x20), static_cast<char>('0' + RandomBelow(4))};
        if (RandomBelow(6) != 0) return name;
        return isNew ? "$item_id$." + name : "k" + std::to_string(RandomBelow(3)) + "[0]." + name;
    }

    // Returns a property of a random element of the skin, or a parameter's name if the element has none.
    std::string WriteProperty() {
        const auto tags = FindTags();
        if (tags.empty()) return "p0";
        const size_t start = Pick(tags);
        const std::string tag = skin_.substr(start, skin_.find('>', start) - start);
        const size_t id = tag.find(" id=");
        if (id == std::string::npos || id + 5 > tag.size()) return "p1";
        for (const auto parts : {std::span<const CPart>(ModelParts), std::span<const CPart>(WidgetParts)})
            for (const CPart& part : parts) {
                const size_t length = std::strcspn(part.text, " ") + 1;
                if (tag.compare(0, length, part.text, length) != 0 || !*part.properties) continue;
                std::vector<std::string> properties(1);
                for (const char* c = part.properties; *c; ++c)
                    *c == ' ' ? properties.emplace_back() : properties.back().append(1, *c);
                return tag.substr(id + 5, tag.find(tag[id + 4], id + 5) - id - 5) + "." + Pick(properties);
            }
        return "p2";
    }

    std::string skin_;
    std::minstd_rand random_;
    bool inChain_ = false;
};

} // namespace

extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t maxSize, unsigned seed) {
    CSkinWriter writer({reinterpret_cast<const char*>(data), size}, seed);
    if (seed % 4 != 0 && writer.IsSkin()) {
        for (unsigned i = 0; i <= seed / 4 % 3; ++i)
            writer.Edit();
        if (const std::string& skin = writer.Get(); skin.size() <= maxSize) {
            std::memcpy(data, skin.data(), skin.size());
            return skin.size();
        }
    }
    return LLVMFuzzerMutate(data, size, maxSize);
}

// Loads a skin file in two passes: the first marks the names that it uses, the second creates the widgets.
#pragma once

#include "SkinEngine/ui/SkinUIElementsHandler.h"

namespace Ardel::AppEngine {

class ISkinWindow;
struct CPlacement;

class CSkinUIFactory {
public:
    using Attributes = Containers::IConstNamedAttributes;

    CSkinUIFactory(CoreUtilities::CMemMessageLog& log, CSkinParser& parser, ISkinWindow& window);

    bool PreParse(const char* path);
    bool Parse(const char* path); // the second pass; runs PreParse before it if that hasn't been done
    // Takes over the elements, action types and variables that the application has added to `other`.
    void TakeOverAdditions(CSkinUIFactory& other);

    CSkinModelFactory& GetModelFactory() { return handler_.GetModelFactory(); }
    bool RegisterCustomWidgetFactory(const char* element, ICustomWidgetFactory* factory, bool owned) {
        return handler_.RegisterCustomWidgetFactory(element, factory, owned);
    }

private:
    void PreparePass(const char* message);
    bool OnSkinPreParse(const Attributes& attributes);
    bool OnSkinStart(const Attributes& attributes);
    bool OnSkinEnd();
    void ReadWindowSettings(const Attributes& attributes);
    void ReadRightClickAction(const Attributes& attributes);
    bool CreateRoot(const Attributes& attributes);
    bool AddWindowToLayout(const Attributes& attributes, const CPlacement& placement);

    CoreUtilities::CMemMessageLog& log_;
    CSkinParser& parser_;
    ISkinWindow& window_;
    bool preParsed_ = false;
    CSkinUIElementsHandler handler_;
};

} // namespace Ardel::AppEngine

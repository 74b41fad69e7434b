// Reads a skin file into a skin window: first the names that it uses, then all that it declares.
#pragma once

#include "SkinEngine/ui/SkinUIElementsHandler.h"

namespace Ardel::AppEngine {

class ISkinWindow;

class CSkinUIFactory {
public:
    using Attributes = Containers::IConstNamedAttributes;

    CSkinUIFactory(CoreUtilities::CMemMessageLog& log, CSkinParser& parser, ISkinWindow& window);

    bool PreParse(const char* path);
    bool Parse(const char* path); // reads the names first unless that has been done
    void Reset() { handler_.Reset(); }
    void TakeOver(CSkinUIFactory& other); // what the application has added to the language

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
    bool CreateRoot(const Attributes& attributes);

    CoreUtilities::CMemMessageLog& log_;
    CSkinParser& parser_;
    ISkinWindow& window_;
    bool preParsed_ = false;
    CSkinUIElementsHandler handler_;
};

} // namespace Ardel::AppEngine

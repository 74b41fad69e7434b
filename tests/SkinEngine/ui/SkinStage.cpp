#include "tests/SkinEngine/ui/SkinStage.h"

#include "SkinEngine/parser/AttributeReaders.h"
#include "platform/drawing/Gdi.h"

namespace Ardel::AppEngine {

namespace {

class CBox final : public CBaseCustomWidget, public ICustomWidgetDrawer {
public:
    explicit CBox(const Containers::IConstNamedAttributes& attributes)
        : color_(GetAttributeAsColor(attributes, "color", {})), paramId_(attributes.GetAttribute("param_id")),
          fails_(IsAttributeEqual(attributes, "fails", "true")) {}

    bool Connect(IAppGuiConnect& connect) override {
        return paramId_.IsEmpty() || connect.GetModelObject(paramId_.GetString());
    }
    void Disconnect() override {}
    ICustomWidgetDrawer* GetDrawer() override { return this; }

    int GetWidth() override { return 10; }
    int GetHeight() override { return 10; }
    void SetWidth(int width) override {
        if (fails_) throw std::bad_alloc();
        width_ = width;
    }
    void SetHeight(int height) override { height_ = height; }
    void Draw(HDC dc) override {
        const HBRUSH brush = CreateSolidBrush(color_.GetColorRef());
        const RECT all{0, 0, width_, height_};
        FillRect(dc, &all, brush);
        DeleteObject(brush);
    }
    bool IsTransparent() override { return false; }

private:
    const Graphics::CColor color_;
    const Core::CCharString paramId_;
    const bool fails_;
    int width_ = 0;
    int height_ = 0;
};

} // namespace

std::unique_ptr<ICustomWidget>
CBoxFactory::CreateWidget(const Containers::IConstNamedAttributes& attributes) const {
    return std::make_unique<CBox>(attributes);
}

} // namespace Ardel::AppEngine

// Draws grid lines in three planes, which meet at the default values of the three parameters.
#pragma once

#include "graphics/Color.h"
#include "gui/opengl/Object3D.h"
#include "widgets/controls/ParamViewerConfig.h"

namespace Ardel::DataModel::GUIWidgets {

// Each axis has its own config, which determines the ends of the lines, their spacing and the
// origin they are counted from. If one axis has no lines, for example because its default value
// has no position, the whole grid is omitted.
class C3DGrid final : public GUI::OpenGL::C3DObjectBase {
public:
    C3DGrid(const Objects::IConstParamInfo& x, const Objects::IConstParamInfo& y,
            const Objects::IConstParamInfo& z)
        : x_(x), y_(y), z_(z) {}

    void SetColor(const Graphics::CColor& color) { ChangeSetting(color_, color); }
    Controls::CParamViewerConfig& GetXConfig() { return x_; }
    Controls::CParamViewerConfig& GetYConfig() { return y_; }
    Controls::CParamViewerConfig& GetZConfig() { return z_; }

private:
    void DrawContent() override;

    Controls::CParamViewerConfig x_;
    Controls::CParamViewerConfig y_;
    Controls::CParamViewerConfig z_;
    Graphics::CColor color_{225, 225, 225};
    // The listeners must follow the configs whose events they use: members are initialised in this
    // order and destroyed in reverse.
    CoreUtilities::CCallbackHelper xListener_{&x_.GetMappingChangedEvent(), &GetChangeListener()};
    CoreUtilities::CCallbackHelper yListener_{&y_.GetMappingChangedEvent(), &GetChangeListener()};
    CoreUtilities::CCallbackHelper zListener_{&z_.GetMappingChangedEvent(), &GetChangeListener()};
};

} // namespace Ardel::DataModel::GUIWidgets

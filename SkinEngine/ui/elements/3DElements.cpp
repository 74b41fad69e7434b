#include "SkinEngine/model/ModelElements.h"
#include "SkinEngine/model/PropertyParam.h"
#include "SkinEngine/ui/ParamAttributes.h"
#include "SkinEngine/ui/WidgetPlacement.h"
#include "SkinEngine/ui/Words.h"
#include "gui/opengl/ObjectViewer3D.h"
#include "widgets/graphs3d/ColorSurface.h"
#include "widgets/graphs3d/Grid3D.h"
#include "widgets/graphs3d/XYZCurves.h"

#include <climits>

namespace Ardel::AppEngine {

namespace {

using namespace DataModel;
using namespace DataModel::GUIWidgets;
using namespace DataModel::Objects;
using namespace GUI::OpenGL;
using Attributes = CSkinElement::Attributes;

constexpr GUI::OpenGL::EAxis Axes[]{XAxis, YAxis, ZAxis};
constexpr const char* Ratios[]{"x_ratio", "y_ratio", "z_ratio"};
constexpr const char* Translations[]{"transform.tx", "transform.ty", "transform.tz"};
constexpr const char* Rotations[]{"transform.rx", "transform.ry", "transform.rz"};

// ---- the view

// Whether the position from which the user looks at the scene is saved with the skin's state.
bool HasPersistentViewpoint(const Attributes& attributes) {
    return IsAttributeEqual(attributes, "persistent_viewpoint", "true");
}

// A persistent viewpoint is saved in parameters, which are only created if their names are used.
bool OnView3DPreParse(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    const char* const id = attributes.GetAttribute("id");
    if (!id || !*id || !HasPersistentViewpoint(attributes)) return true;
    for (const auto& names : {Translations, Rotations})
        for (const auto axis : Axes)
            handler.GetModelFactory().GetUsedNames().AddUsedName(
                JoinText({id, ".", names[axis]}).GetString());
    return true;
}

bool ExposeDriverText(CSkinUIElementsHandler& handler, CGUI3DObjectViewer& view, const Attributes& attributes,
                      const char* property, const char* (CGUI3DObjectViewer::*getter)() const) {
    CSkinModelFactory& factory = handler.GetModelFactory();
    const Core::CCharString name = factory.FindUsedProperty(attributes, NoPrefix, property);
    if (name.IsEmpty()) return true; // the skin doesn't use this property
    const CStringInfo info(name.GetString(), "");
    auto text = CreateConstCaptureValueWrapper(&view, info, getter, {&view.GetDriverChangedEvent()});
    return handler.GetModel().AddString(name.GetString(), text.release(),
                                        factory.GetUsedNames().GetStringUsage(name.GetString()),
                                        OwnedByModel);
}

auto CreateGetter(EAxis axis, float (COpenGLWidget::*get)(EAxis) const) {
    return [=](const CGUI3DObjectViewer& view) { return (view.*get)(axis); };
}
auto CreateSetter(EAxis axis, void (COpenGLWidget::*set)(EAxis, float)) {
    return [=](CGUI3DObjectViewer& view, double value) { (view.*set)(axis, static_cast<float>(value)); };
}

void MakeViewpointPersistent(CSkinModelFactory& factory, const Attributes& attributes) {
    for (const auto& names : {Rotations, Translations})
        for (const auto axis : Axes) {
            const Core::CCharString name = factory.FindUsedProperty(attributes, NoPrefix, names[axis]);
            if (!name.IsEmpty()) factory.AddPersistentId(name.GetString());
        }
}

bool ExposeView(CSkinUIElementsHandler& handler, CGUI3DObjectViewer& view, const Attributes& attributes) {
    bool ok = true;
    for (const auto axis : Axes)
        ok &= ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix, {Ratios[axis]}, view,
                             CreateGetter(axis, &CGUI3DObjectViewer::GetScale),
                             CreateSetter(axis, &CGUI3DObjectViewer::SetScale));

    // The user can change the rotation and the translation with the mouse, but not the scale. Therefore only
    // these two have events.
    Core::IConstCapture& capture = view.GetCapture();
    handler.GetSkinUI().AddCapture(capture);
    const auto exposeTransform = [&](const CPropertyInfo& property, Core::IEventProvider& changed, auto get,
                                     auto set) {
        ok &= ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix, property, view, get, set,
                             {&changed, &capture.GetBeginCaptureEvent(), &capture.GetEndCaptureEvent()});
    };
    for (const auto axis : Axes)
        exposeTransform({Rotations[axis], ParamContinuous, -180, 180}, view.GetRotationChangedEvent(axis),
                        CreateGetter(axis, &CGUI3DObjectViewer::GetRotation),
                        CreateSetter(axis, &CGUI3DObjectViewer::SetRotation));
    for (const auto axis : Axes) {
        // On the z axis, 0 is the user's position. Smaller values move the scene away.
        const double min = axis == ZAxis ? -20 : -10, max = axis == ZAxis ? 0 : 10;
        exposeTransform({Translations[axis], ParamContinuous, min, max},
                        view.GetTranslationChangedEvent(axis),
                        CreateGetter(axis, &CGUI3DObjectViewer::GetTranslation),
                        CreateSetter(axis, &CGUI3DObjectViewer::SetTranslation));
    }
    if (HasPersistentViewpoint(attributes)) MakeViewpointPersistent(handler.GetModelFactory(), attributes);

    ok &= ExposeDriverText(handler, view, attributes, "vendor", &CGUI3DObjectViewer::GetVendor);
    ok &= ExposeDriverText(handler, view, attributes, "renderer", &CGUI3DObjectViewer::GetRenderer);
    ok &= ExposeDriverText(handler, view, attributes, "version", &CGUI3DObjectViewer::GetVersion);
    return ok;
}

bool OnView3DStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    if (handler.GetState().container) {
        handler.Log(Core::MessageError, {"Cannot instantiate a 3D viewer within another"});
        return false;
    }
    auto root = std::make_unique<C3DCompositeObject>();
    handler.GetState().container = root.get(); // receives the 3D objects in this element
    auto view = handler.MakeWidget<CGUI3DObjectViewer>(std::move(root));
    for (const auto axis : Axes) {
        const float defaultTranslation = axis == ZAxis ? -2.0f : 0.0f; // the scene is in front of the user
        view->SetScale(axis, GetAttributeAsFloat(attributes, Ratios[axis], 1));
        view->SetInitialTranslation(axis,
                                    GetAttributeAsFloat(attributes, Translations[axis], defaultTranslation));
        view->SetInitialRotation(axis, GetAttributeAsFloat(attributes, Rotations[axis], 0));
    }
    view->ResetView();
    const CPlacement placement = ReadPlacement(attributes, {}, AllowAutoSize, TakesMouse);
    view->SetSize(placement.size);

    const char* const id = attributes.GetAttribute("id");
    bool ok = true;
    if (id && *id) ok = ExposeView(handler, *view, attributes); // the id is a part of the parameters' names
    ok &= ReadWidgetAttributes(handler, *view, attributes);
    return PlaceNativeWidget(handler, std::move(view), attributes, placement) && ok;
}

// ---- the scene

// Removes an object from the scene when the collection item that contains the object's element is removed.
class C3DObjectRemoval final : public Core::IDestroy {
public:
    C3DObjectRemoval(I3DObject& container, I3DObject& object) : container_(container), object_(object) {}
    ~C3DObjectRemoval() override { container_.RemoveChild(object_); }

private:
    I3DObject& container_;
    I3DObject& object_;
};

bool Read3DObjectAttributes(CSkinUIElementsHandler& handler, I3DObject& object,
                            const Attributes& attributes) {
    object.SetOpacity(GetAttributeAsFloat(attributes, "opacity", 1));
    object.SetVisible(!IsAttributeEqual(attributes, "visible", "false"));
    object.SetPosition(GetAttributeAsFloat(attributes, "x_position", 0),
                       GetAttributeAsFloat(attributes, "y_position", 0),
                       GetAttributeAsFloat(attributes, "z_position", 0));
    bool ok = ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix, {"opacity"}, object,
                             &I3DObject::GetOpacity, &I3DObject::SetOpacity);
    ok &= ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix,
                         {.name = "visible", .type = ParamBoolean, .values = "false;true"}, object,
                         &I3DObject::IsVisible, &I3DObject::SetVisible);
    return ok;
}

// Creates a 3D object, and adds it to the 3D object or view of the surrounding element.
template <class Object, class... Arguments>
Object* Add3DObject(CSkinUIElementsHandler& handler, Arguments&... arguments) {
    I3DObject*& container = handler.GetState().container;
    if (!container) {
        handler.Log(Core::MessageError, {"Cannot create 3D Object outside of a 3D Viewer"});
        return nullptr;
    }
    auto owned = std::make_unique<Object>(arguments...);
    Object* const object = owned.get();
    container->AddChild(std::move(owned));
    const bool isContainerOutsideItem = container == handler.GetBaseState().container;
    if (isContainerOutsideItem)
        handler.GetModel().AddOwnedObject(std::make_unique<C3DObjectRemoval>(*container, *object));
    container = object; // receives the 3D objects in this element
    return object;
}

bool OnColorSurfaceStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto* const surface = Add3DObject<C3DColorSurface>(handler, handler.GetModel().GetNotFoundSurface());
    if (!surface) return false;
    bool ok = Read3DObjectAttributes(handler, *surface, attributes);
    handler.ConnectSurface(surface->GetViewer(), attributes);
    ok &= ReadSurfaceViewerConfigs(handler, surface->GetViewer(), attributes);
    surface->SetLowColor(GetAttributeAsColor(attributes, "low_color", {0, 0, 0}));
    surface->SetHighColor(GetAttributeAsColor(attributes, "high_color", {255, 255, 255}));
    surface->SetDrawStyle(
        ReadWord(attributes, "draw_style",
                 {{"points", C3DColorSurface::Points}, {"wireframe", C3DColorSurface::WireFrame}},
                 C3DColorSurface::Solid));
    const CPropertyInfo drawStyle{.name = "draw_style", // as a parameter, it doesn't offer points
                                  .type = ParamInteger,
                                  .min = C3DColorSurface::WireFrame,
                                  .max = C3DColorSurface::Solid,
                                  .values = "wireframe;solid",
                                  .firstValue = C3DColorSurface::WireFrame};
    ok &= ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix, drawStyle, *surface,
                         &C3DColorSurface::GetDrawStyle, &C3DColorSurface::SetDrawStyle);
    return ok;
}

bool OnXYCurvesStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    ICaptureCurve& placeholder = handler.GetModel().GetNotFoundCurve();
    auto* const curves = Add3DObject<C3DXYZCurves>(handler, placeholder, placeholder);
    if (!curves) return false;
    bool ok = Read3DObjectAttributes(handler, *curves, attributes);
    handler.ConnectCurve(curves->GetXViewer(), attributes, "x_");
    handler.ConnectCurve(curves->GetYViewer(), attributes, "y_");
    ok &= ReadCurveViewerAttributes(handler, curves->GetXViewer(), attributes, "x_curve.");
    ok &= ReadCurveViewerAttributes(handler, curves->GetYViewer(), attributes, "y_curve.");
    curves->SetColor(GetAttributeAsColor(attributes, "color", handler.GetState().textColor));
    curves->SetPointsCount(GetAttributeAsInt(attributes, "positions_count", 1024));
    ok &= ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix,
                         {"positions_count", ParamInteger, 0, INT_MAX}, *curves,
                         &C3DXYZCurves::GetPointsCount, &C3DXYZCurves::SetPointsCount);
    return ok;
}

bool OnGrid3DStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    const IConstParamInfo& placeholder = handler.GetModel().GetNotFoundParam().GetInfo();
    auto* const grid = Add3DObject<C3DGrid>(handler, placeholder, placeholder, placeholder);
    if (!grid) return false;
    bool ok = Read3DObjectAttributes(handler, *grid, attributes);
    const auto readAxis = [&](Controls::CParamViewerConfig& axis, const char* prefix) {
        ok &= ReadParamViewerConfig(handler, axis, attributes, prefix);
        handler.ConnectParamInfo(axis, attributes, prefix);
    };
    readAxis(grid->GetXConfig(), "x_");
    readAxis(grid->GetYConfig(), "y_");
    readAxis(grid->GetZConfig(), "z_");
    return ok;
}

const CSkinElement Table3D[] = {
    {.name = "VIEW_3D", .kind = CSkinElement::Widget, .start = &OnView3DStart, .preParse = &OnView3DPreParse},
    {"COLOR_SURFACE_3D", CSkinElement::Plain, &OnColorSurfaceStart, {"surface_id"}},
    {"XY_CURVES_3D", CSkinElement::Plain, &OnXYCurvesStart, {"x_curve_id", "y_curve_id"}},
    {"GRID_3D",
     CSkinElement::Plain,
     &OnGrid3DStart,
     {"x_param_info_id", "y_param_info_id", "z_param_info_id"}},
};

} // namespace

const std::span<const CSkinElement> Elements3D = Table3D;

} // namespace Ardel::AppEngine

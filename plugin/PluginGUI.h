// The editor's interface for the plug-in and for the property page in which the host shows the editor.
#pragma once

#include "foundation/core/Event.h"
#include "foundation/core/Geometry.h"
#include "foundation/serialization/Serialization.h"
#include "platform/com/PropertyPage.h"

namespace Ardel::Audio::Plugin {

struct CGUIConnections;
using IPluginGUIConnections = const CGUIConnections;

// SerializeTo and DeSerializeFrom handle the editor's part of the plug-in's state. Any thread may call these
// two functions, and also SetConnections, IsInGesture, DisableGUI, EnableGUI and PostStoreUndoState.
class IPluginGUI : public virtual Serialization::ISerializable {
public:
    virtual void SetConnections(IPluginGUIConnections* connections) = 0; // copies them; null: disconnects
    virtual bool Open(HWND parent) = 0;
    virtual void Close() = 0;
    virtual void SetVisible(bool visible) = 0;
    virtual void SetPosition(const Core::C2DRectangle& position) = 0; // in the parent's pixels
    virtual void Invalidate() = 0;
    virtual Core::C2DSize GetSize() const = 0;
    virtual const char* GetTitle() const = 0;
    virtual HWND GetWindowHandle() const = 0;
    virtual Core::IEventProvider& GetSizeChangedEvent() = 0;  // the editor has changed its own size
    virtual Core::IEventProvider& GetStateChangedEvent() = 0; // a value that the host saves has changed
    virtual double GetOpacity() const = 0;
    virtual Core::IEventProvider& GetOpacityChangedEvent() = 0;
    virtual bool IsInGesture() const = 0;
    virtual void DisableGUI() = 0; // pauses the editor while a state is loaded
    virtual void EnableGUI() = 0;
    // Stores an undo step as soon as the window shows the state that was loaded last. Returns false if there
    // is no window; the caller must then store the step.
    virtual bool PostStoreUndoState() = 0;
};

} // namespace Ardel::Audio::Plugin

// The plug-in's editor, as the plug-in and the host's page see it.
#pragma once

#include "foundation/core/Event.h"
#include "foundation/core/Geometry.h"
#include "foundation/serialization/Serialization.h"
#include "platform/com/PropertyPage.h"

namespace Ardel::Audio::Plugin {

struct CGUIConnections;
using IPluginGUIConnections = const CGUIConnections;

// What it serializes is the editor's part of the plug-in's state. The plug-in calls
// SetConnections, the last four operations and the serialization from any thread.
class IPluginGUI : public virtual Serialization::ISerializable {
public:
    virtual void SetConnections(IPluginGUIConnections* connections) = 0; // copied; null disconnects
    virtual bool Open(HWND parent) = 0;
    virtual void Close() = 0;
    virtual void SetVisible(bool visible) = 0;
    virtual void SetPosition(const Core::C2DRectangle& position) = 0; // in the parent's pixels
    virtual void Invalidate() = 0;
    virtual Core::C2DSize GetSize() const = 0;
    virtual const char* GetTitle() const = 0;
    virtual HWND GetWindowHandle() const = 0;
    virtual Core::IEventProvider& GetSizeChangedEvent() = 0;  // it took another size by itself
    virtual Core::IEventProvider& GetStateChangedEvent() = 0; // the person changed what is stored
    virtual double GetOpacity() const = 0;
    virtual Core::IEventProvider& GetOpacityChangedEvent() = 0;
    virtual bool IsHeld() const = 0; // the person is in the middle of a gesture
    virtual void DisableGUI() = 0;   // before a whole state is read
    virtual void EnableGUI() = 0;    // and after
    // Stores a step of the history once the window shows what has been loaded so far. False when there is
    // none: the caller stores the step itself.
    virtual bool PostStoreUndoState() = 0;
};

} // namespace Ardel::Audio::Plugin

#pragma once

#include "platform/com/Unknown.h"
#include "plugin/GUIConnections.h"
#include "plugin/PluginGUI.h"

namespace Ardel::Audio::DX {

// Gives the property page and our own host program access to the editor and to the plug-in's internals, which
// the public interfaces don't offer. The returned objects belong to the filter and are destroyed with it.
struct IDXCustomData : IUnknown {
    static constexpr GUID iid = ToGuid("211042CE-9592-4B18-A3CA-1D7E1C723620");
    virtual Plugin::IPluginGUIConnections* GetGUIConnections() = 0;
    virtual Plugin::IPluginGUI* GetPluginGUI() = 0; // null if the plug-in has no editor
};

} // namespace Ardel::Audio::DX

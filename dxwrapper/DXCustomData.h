#pragma once

#include "platform/com/Unknown.h"
#include "plugin/GUIConnections.h"
#include "plugin/PluginGUI.h"

namespace Ardel::Audio::DX {

// How the property page, and a host that was built with the plug-in, get behind the published
// interfaces. Both answers belong to the filter and end with it.
struct IDXCustomData : IUnknown {
    static constexpr GUID iid = ToGuid("211042CE-9592-4B18-A3CA-1D7E1C723620");
    virtual Plugin::IPluginGUIConnections* GetGUIConnections() = 0;
    virtual Plugin::IPluginGUI* GetPluginGUI() = 0; // null without an editor
};

} // namespace Ardel::Audio::DX

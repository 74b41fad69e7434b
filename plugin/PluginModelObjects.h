// The names by which skins and model files know the plug-in: "PLUGIN_..." as text, "dsp..."
// and "midi..." as objects.
#pragma once

#include "SkinEngine/model/SkinModel.h"
#include "datamodel/ProxyGate.h"
#include "foundation/containers/NamedAttributes.h"
#include "plugin/GUIConnections.h"

namespace Ardel::Audio::Plugin {

void DefinePluginConstants(IPluginGUIConnections& plugin, Containers::INamedAttributes& variables);

// What the model's writable objects of the plug-in run when they change; each may be null.
struct CPluginObjectsListeners {
    Core::ICommand* changed = nullptr;
    Core::ICommand* edited = nullptr;           // not for mere switches: an edit ends in an undo step
    Core::ICommand* inputMIDIChanged = nullptr; // by the model; not by a state that is loaded
    Core::ICommand* outputMIDIChanged = nullptr;
};

// Makes the objects that are among the used names (null: all). They follow the plug-in on the
// model's timers, belong to the model and have to go before the plug-in's own do. The gate, if any,
// stands between them and what a state of the plug-in is loaded into.
void CreatePluginModelObjects(IPluginGUIConnections& plugin, AppEngine::ISkinModel& model,
                              const AppEngine::ISkinModelExposure* usedNames,
                              const CPluginObjectsListeners& listeners,
                              const DataModel::CProxyGate* gate = nullptr);

// Reads a model file that knows the plug-in and the exposed objects of the other models,
// which may be null.
bool LoadPluginModelFile(const char* file, AppEngine::ISkinModel& model, IPluginGUIConnections& plugin,
                         Core::IMessageLog& log, const CPluginObjectsListeners& listeners,
                         std::initializer_list<AppEngine::ISkinModel*> otherModels);

} // namespace Ardel::Audio::Plugin

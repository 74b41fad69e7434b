// Lets skins and model files use the plug-in: constants with names like "PLUGIN_NAME", and objects with names
// like "dsp.input1" and "midi.input1.channel".
#pragma once

#include "SkinEngine/model/SkinModel.h"
#include "datamodel/ProxyGate.h"
#include "foundation/containers/NamedAttributes.h"
#include "plugin/GUIConnections.h"

namespace Ardel::Audio::Plugin {

void DefinePluginConstants(IPluginGUIConnections& plugin, Containers::INamedAttributes& variables);

// Commands that run when a writable object of the plug-in has changed. Each may be null.
struct CPluginObjectsListeners {
    Core::ICommand* changed = nullptr;
    Core::ICommand* edited = nullptr;           // only for changes that create undo steps
    Core::ICommand* inputMIDIChanged = nullptr; // for changes by the skin or model, not by a loaded state
    Core::ICommand* outputMIDIChanged = nullptr;
};

// Adds the plug-in's objects to the model (only those in usedNames, unless that is null). They are proxies,
// which the model's timers update. The model must destroy them before the plug-in destroys its own objects.
// While `gate` is closed, for example because a state is being loaded, the proxies don't exchange values with
// the plug-in's inputs, outputs and MIDI settings.
void CreatePluginModelObjects(IPluginGUIConnections& plugin, AppEngine::ISkinModel& model,
                              const AppEngine::ISkinModelExposure* usedNames,
                              const CPluginObjectsListeners& listeners,
                              const DataModel::CProxyGate* gate = nullptr);

// Reads a model file, which can use the plug-in's objects and the exposed objects of otherModels. Each of
// these may be null.
bool LoadPluginModelFile(const char* file, AppEngine::ISkinModel& model, IPluginGUIConnections& plugin,
                         Core::IMessageLog& log, const CPluginObjectsListeners& listeners,
                         std::initializer_list<AppEngine::ISkinModel*> otherModels);

} // namespace Ardel::Audio::Plugin

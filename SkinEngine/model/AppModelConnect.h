// How actions and widgets that the application writes find the objects of a model. TModelReference in
// ModelReference.h does it for them.
#pragma once

#include "foundation/runtime/DynamicObject.h"
#include "foundation/system/ThreadInvoker.h"

#include <functional>
#include <set>
#include <string>

namespace Ardel::AppEngine {

class CSkinModelFactory;
class ISkinDynamicObjectsDictionary;
class ISkinModel;
class ISkinModelExposure;

// They are connected twice: first to learn which names they use, then to the objects.
class IAppModelConnect {
public:
    virtual Runtime::IDynamicObject* GetModelObject(const char* id) = 0; // null when there is none
    virtual System::IThreadInvoker* GetThreadInvoker() = 0; // runs commands on the model's thread
    virtual System::ITimerProvider* GetTimerProvider() = 0;
    virtual ~IAppModelConnect() = default;
};

class CBaseAppModel : public virtual IAppModelConnect {
public:
    System::IThreadInvoker* GetThreadInvoker() override;
    System::ITimerProvider* GetTimerProvider() override;

protected:
    explicit CBaseAppModel(CSkinModelFactory& factory);
    ISkinModel& model_;
};

// Marks every name that it is asked for as used, and has no objects yet.
class CPreProAppModel : public CBaseAppModel {
public:
    explicit CPreProAppModel(CSkinModelFactory& factory);
    Runtime::IDynamicObject* GetModelObject(const char* id) override;

private:
    ISkinModelExposure& usedNames_;
};

class CLinkAppModel : public CBaseAppModel {
public:
    explicit CLinkAppModel(CSkinModelFactory& factory);
    Runtime::IDynamicObject* GetModelObject(const char* id) override;
    // Whoever has asked for objects must forget them when one leaves, and can ask anew when another has
    // come and all are there.
    void Follow(std::function<void(bool allThere)> changed);

private:
    ISkinDynamicObjectsDictionary& objects_;
    std::set<std::string> ids_; // asked for
};

} // namespace Ardel::AppEngine

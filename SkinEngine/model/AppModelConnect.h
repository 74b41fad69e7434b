// Lets an application's own actions and widgets find objects of a model, usually through a TModelReference.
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

// Each action or widget is connected twice: first to a CPreProAppModel, which records the names that it uses,
// and then to a CLinkAppModel, which finds the objects.
class IAppModelConnect {
public:
    virtual Runtime::IDynamicObject* GetModelObject(const char* id) = 0; // null if it doesn't exist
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

// GetModelObject marks the name as used and returns null, since the objects don't exist yet.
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
    // Calls `changed` whenever one of the objects requested so far has been added or removed. The caller must
    // then stop using all of them. If `allExist` is true, it may request them again.
    void ListenToObjects(std::function<void(bool allExist)> changed);

private:
    ISkinDynamicObjectsDictionary& objects_;
    std::set<std::string> requestedIds_;
};

} // namespace Ardel::AppEngine

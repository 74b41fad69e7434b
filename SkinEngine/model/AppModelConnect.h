// How actions and widgets that the application writes find the objects of a model.
#pragma once

#include "foundation/runtime/DynamicObject.h"
#include "foundation/system/ThreadInvoker.h"

namespace Ardel::AppEngine {

class CSkinModelFactory;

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
    explicit CBaseAppModel(CSkinModelFactory& factory) : factory_(factory) {}
    CSkinModelFactory& factory_;
};

// Marks every name that it is asked for as used, and has no objects yet.
class CPreProAppModel : public CBaseAppModel {
public:
    explicit CPreProAppModel(CSkinModelFactory& factory) : CBaseAppModel(factory) {}
    Runtime::IDynamicObject* GetModelObject(const char* id) override;
};

class CLinkAppModel : public CBaseAppModel {
public:
    explicit CLinkAppModel(CSkinModelFactory& factory) : CBaseAppModel(factory) {}
    Runtime::IDynamicObject* GetModelObject(const char* id) override;
};

} // namespace Ardel::AppEngine

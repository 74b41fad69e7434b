// The description of something a person can do.
#pragma once

#include "foundation/core/Ownership.h"
#include "foundation/description/ObjectInfo.h"

namespace Ardel::Graphics {

// A drawable graphic. It is destroyed through here and drawn through the interfaces of
// the graphics layer that derive from this one.
class I2DGraphicsBase {
public:
    virtual ~I2DGraphicsBase() = default;
};

} // namespace Ardel::Graphics

namespace Ardel::DataModel::Objects {

class IConstActionInfo : public virtual IConstObjectInfo {
public:
    virtual Graphics::I2DGraphicsBase* GetGraphics() const = 0; // may be null
};

class IActionInfo : public virtual IConstActionInfo, public virtual IObjectInfo {
public:
    virtual void SetGraphics(Graphics::I2DGraphicsBase* graphics, bool owned) = 0; // fires no event
};

class CActionInfo : public CObjectInfo, public virtual IActionInfo {
public:
    explicit CActionInfo(const char* name = nullptr, const char* description = nullptr,
                         Graphics::I2DGraphicsBase* graphics = nullptr, bool owned = false)
        : CObjectInfo(name, description), graphics_(graphics, owned) {}
    Graphics::I2DGraphicsBase* GetGraphics() const override { return graphics_.Get(); }
    void SetGraphics(Graphics::I2DGraphicsBase* graphics, bool owned) override {
        graphics_.Set(graphics, owned);
    }

private:
    Core::TOwnership<Graphics::I2DGraphicsBase> graphics_;
};

} // namespace Ardel::DataModel::Objects

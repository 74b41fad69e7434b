#pragma once

#include "foundation/core/Ownership.h"
#include "foundation/description/ObjectInfo.h"

namespace Ardel::Graphics {

// Allows code that doesn't use graphics/ to own a graphic. The interfaces for drawing are derived from it.
class I2DGraphicsBase {
public:
    virtual ~I2DGraphicsBase() = default;
};

} // namespace Ardel::Graphics

namespace Ardel::DataModel::Objects {

// The description of an action that the user can choose, for example a menu item.
class IConstActionInfo : public virtual IConstObjectInfo {
public:
    virtual Graphics::I2DGraphicsBase* GetGraphics() const = 0; // may be null
};

class IActionInfo : public virtual IConstActionInfo, public virtual IObjectInfo {
public:
    virtual void SetGraphics(Graphics::I2DGraphicsBase* graphics, bool owned) = 0; // doesn't notify any event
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

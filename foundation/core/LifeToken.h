// A *life token* tells whether an object has been destroyed. Get one before a call that may destroy the
// object, such as one that opens a menu or notifies listeners, and check it before you use the object again.
#pragma once

#include <memory>

namespace Ardel::Core {

class CLifeToken {
public:
    CLifeToken() = default;
    bool IsAlive() const { return !life_.expired(); }

private:
    friend class CLife;
    explicit CLifeToken(std::weak_ptr<const void> life) : life_(std::move(life)) {}
    std::weak_ptr<const void> life_;
};

// A member of the object that the tokens are for. They expire when it is destroyed or End is called.
class CLife {
public:
    CLife() = default;
    CLife(const CLife&) : CLife() {} // the original's tokens don't apply to a copy
    CLife& operator=(const CLife&) { return *this; }
    CLifeToken GetToken() const { return CLifeToken(life_); }
    void End() { life_.reset(); }

private:
    std::shared_ptr<const void> life_ = std::make_shared<char>();
};

} // namespace Ardel::Core

// Tells those who let foreign code run (a menu, a dialog, a posted command) whether the object
// that they go on with is still there.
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

// A member of the object that hands out tokens; they die with it.
class CLife {
public:
    CLife() = default;
    CLife(const CLife&) : CLife() {} // a copy has a life of its own
    CLife& operator=(const CLife&) { return *this; }
    CLifeToken GetToken() const { return CLifeToken(life_); }
    void End() { life_.reset(); }

private:
    std::shared_ptr<const void> life_ = std::make_shared<char>();
};

} // namespace Ardel::Core

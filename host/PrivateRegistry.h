#pragma once

#include <string>

namespace Host {

// Lets the process, and those that it starts, work on a registry of their own that goes
// with this object.
class PrivateRegistry {
public:
    PrivateRegistry();
    ~PrivateRegistry();
    PrivateRegistry(const PrivateRegistry&) = delete;
    PrivateRegistry& operator=(const PrivateRegistry&) = delete;

private:
    std::string folder_;
    int owner_ = -1; // an open file in it; its lock ends with the process, however that ends
    std::string before_;
};

} // namespace Host

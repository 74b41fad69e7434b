#pragma once

#include <string>

namespace Host {

// As long as this object exists, the process and the processes that it starts use a temporary registry
// instead of the user's.
class PrivateRegistry {
public:
    PrivateRegistry();
    ~PrivateRegistry();
    PrivateRegistry(const PrivateRegistry&) = delete;
    PrivateRegistry& operator=(const PrivateRegistry&) = delete;

private:
    std::string folder_;
    int ownerFile_ = -1; // locked as long as the folder is in use; killing the process unlocks it
    std::string previousFolder_;
};

} // namespace Host

#pragma once

#include <stdexcept>

namespace Host {

// Thrown if the user has given a wrong argument or file. The message is one line that says why.
class InputError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

} // namespace Host

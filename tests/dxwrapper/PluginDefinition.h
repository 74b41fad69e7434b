/*
 * Holds one switch, shared by the test program, that makes CreateFilter return null.
 */
#pragma once

namespace Ardel::Audio::Plugin {

inline bool canCreateFilter = true;

} // namespace Ardel::Audio::Plugin

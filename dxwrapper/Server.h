#pragma once

namespace Ardel::Audio::DX {

// If this returns true, new filters offer the host their MIDI interfaces.
bool IsSoftSynthRegistered();

} // namespace Ardel::Audio::DX

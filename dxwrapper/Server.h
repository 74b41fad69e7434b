#pragma once

namespace Ardel::Audio::DX {

// Whether the host may use the filter as a soft synth: its key says so.
bool IsSoftSynthRegistered();

} // namespace Ardel::Audio::DX

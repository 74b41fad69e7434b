#include "dxwrapper/DXSampleBuffer.h"

#include "platform/com/ComPtr.h"
#include "platform/streaming/SampleExtension.h"

#include <cstring>

namespace Ardel::Audio::DX {

BYTE* CDXSampleBuffer::GetData() {
    BYTE* data = nullptr;
    if (!sample || FAILED(sample->GetPointer(&data)) || !data) return nullptr;
    if (extensionFlag != 0 && !ComPtr<ISampleExtension>::From(sample))
        std::memset(data, 0, static_cast<size_t>(sample->GetSize()));
    extensionFlag = 0;
    return data + offset;
}

void CDXSampleBuffer::ReadExtensionFlag() {
    if (const auto extension = ComPtr<ISampleExtension>::From(sample)) {
        LONG value = 0;
        extension->GetValue(&value);
        SetExtensionFlag(value);
    }
}

void CDXSampleBuffer::SetExtensionFlag(int32_t value) {
    extensionFlag = value;
    if (const auto extension = ComPtr<ISampleExtension>::From(sample)) extension->SetValue(value);
}

} // namespace Ardel::Audio::DX

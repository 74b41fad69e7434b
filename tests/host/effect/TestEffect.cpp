// A minimal effect. It adds a number, its saved state, to each byte of the buffers that it passes on.
#include "platform/com/Registry.h"
#include "platform/streaming/BaseFilter.h"
#include "platform/streaming/BaseInputPin.h"
#include "platform/streaming/BaseOutputPin.h"
#include "platform/streaming/ClassFactory.h"
#include "platform/streaming/PersistStream.h"
#include "platform/streaming/Results.h"

namespace {

constexpr GUID effectClass = ToGuid("0D6D1C2B-8C2B-4B1E-9E0D-6E6F2E9D0A11");
constexpr AMOVIESETUP_FILTER setup = {&effectClass, u"Offset", 0x200000, 0, nullptr};

// Buffers pass through without a copy: Input changes each sample where it lies and hands the same
// sample to Output. The two pins share lock_ with the filter and reach each other through their
// reference to the Effect.
class Effect final : public CBaseFilter, public CPersistStream {
public:
    // Bases are constructed before members, so lock_ does not exist yet at this point. The base
    // constructor may keep a reference to it but must not lock it.
    explicit Effect(IUnknown* outer) : CBaseFilter(outer, lock_, effectClass) {}
    DECLARE_IUNKNOWN

    int GetPinCount() override { return 2; }
    CBasePin* GetPin(int i) override {
        return i == 0 ? static_cast<CBasePin*>(&input_) : i == 1 ? &output_ : nullptr;
    }
    const AMOVIESETUP_FILTER* GetSetupData() override { return &setup; }
    // Both bases bring a GetClassID from their own interface. One override serves both, so a saved
    // state and the filter name the same class.
    HRESULT GetClassID(GUID* classId) override { return CBaseFilter::GetClassID(classId); }

protected:
    // CBaseFilter is the base that gets all other queries, so the interface that comes from
    // CPersistStream must be answered here.
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override {
        if (wanted == IPersistStream::iid) return GetInterface<IPersistStream>(this, object);
        return CBaseFilter::NonDelegatingQueryInterface(wanted, object);
    }
    // The whole state is one byte. A stream that reports success but has written nothing counts as
    // a failure, too.
    HRESULT WriteToStream(IStream* stream) override {
        ULONG written = 0;
        return stream->Write(&offset_, 1, &written) == S_OK && written == 1 ? S_OK : E_FAIL;
    }
    // An empty stream fails here, whether Read reports this by its result or just by a count of 0.
    HRESULT ReadFromStream(IStream* stream) override {
        ULONG read = 0;
        return stream->Read(&offset_, 1, &read) == S_OK && read == 1 ? S_OK : E_FAIL;
    }
    // Must be at least the number of bytes that WriteToStream writes, so change both together.
    uint64_t GetBodySizeMax() override { return 1; }

private:
    struct Input final : CBaseInputPin {
        explicit Input(Effect& effect) : CBaseInputPin(effect, effect.lock_, u"Input"), effect(effect) {}
        // The subtype and the sample format are not checked, because Receive works on plain bytes.
        HRESULT CheckMediaType(const CMediaType& type) override {
            return type.majortype == MEDIATYPE_Audio ? S_OK : S_FALSE;
        }
        // The output has the same type as the input, so it must be reconnected if that has changed.
        HRESULT CompleteConnect(IPin*) override {
            if (!effect.output_.IsConnected() || effect.output_.GetConnectionType() == GetConnectionType())
                return S_OK;
            // A reconnection is a task of the graph. Without one, the input refuses the connection
            // rather than leave the output with an outdated type.
            return effect.GetFilterGraph() ? effect.GetFilterGraph()->Reconnect(&effect.output_)
                                           : VFW_E_NOT_IN_GRAPH;
        }
        HRESULT Receive(IMediaSample* sample) override {
            std::lock_guard guard(GetLock());
            BYTE* data = nullptr;
            sample->GetPointer(&data);
            // The sum wraps around in a byte: with an offset of 1, 7 becomes 8 and 255 becomes 0.
            for (LONG i = 0; i < sample->GetActualDataLength(); ++i)
                data[i] += effect.offset_;
            return effect.output_.Deliver(sample);
        }
        HRESULT EndOfStream() override { return effect.output_.DeliverEndOfStream(); }
        HRESULT BeginFlush() override { // without the lock, which a waiting Receive may hold
            // The flush goes downstream first, because a Deliver that is blocked there has to
            // return before Receive can release the lock.
            effect.output_.DeliverBeginFlush();
            return CBaseInputPin::BeginFlush();
        }
        HRESULT EndFlush() override {
            effect.output_.DeliverEndFlush();
            return CBaseInputPin::EndFlush();
        }
        Effect& effect;
    };
    struct Output final : CBaseOutputPin {
        explicit Output(Effect& effect) : CBaseOutputPin(effect, effect.lock_, u"Output"), effect(effect) {}
        // Nothing is accepted until the input is connected, so the pins have to be connected in
        // this order.
        HRESULT CheckMediaType(const CMediaType& type) override {
            return effect.input_.IsConnected() && effect.input_.GetConnectionType() == type ? S_OK : S_FALSE;
        }
        HRESULT GetMediaType(int position, CMediaType& type) override {
            if (position > 0 || !effect.input_.IsConnected()) return VFW_S_NO_MORE_ITEMS;
            type = effect.input_.GetConnectionType();
            return S_OK;
        }
        // Receive delivers the samples of the input, so its data does not go through the buffers
        // requested here, and their small size does not limit it.
        HRESULT DecideBufferSize(IMemAllocator& allocator, ALLOCATOR_PROPERTIES& request) override {
            request.cBuffers = 1, request.cbBuffer = 64;
            // SetProperties reads the first argument and writes what it has really set to the
            // second. The copy keeps the two apart.
            const ALLOCATOR_PROPERTIES wanted = request;
            return allocator.SetProperties(&wanted, &request);
        }
        Effect& effect;
    };

    // Declared before the pins, since their constructors receive a reference to it. It also
    // outlives them on destruction.
    CCritSec lock_;
    Input input_{*this};
    Output output_{*this};
    BYTE offset_ = 1;
};

constexpr CFactoryTemplate classes[] = {
    {u"Offset", &effectClass, [](IUnknown* outer, HRESULT*) -> CUnknown* { return new Effect(outer); },
     &setup}};

// Contains the same digits as effectClass. If one changes, the other must follow.
constexpr char hostKey[] = "DXPlugins\\{0D6D1C2B-8C2B-4B1E-9E0D-6E6F2E9D0A11}";

} // namespace

std::span<const CFactoryTemplate> GetFactoryTemplates() { return classes; }

// The key is created first, so if that fails, the filter is not registered at all. It gets no
// values here.
extern "C" __attribute__((visibility("default"))) HRESULT DllRegisterServer() {
    HKEY key;
    const LONG error = RegCreateKeyEx(HKEY_CLASSES_ROOT, hostKey, &key);
    if (error != ERROR_SUCCESS) return HRESULT_FROM_WIN32(error);
    RegCloseKey(key);
    return AMovieDllRegisterServer2(TRUE);
}

// The result of the deletion is not passed on, so a key that is already gone does not prevent the
// rest.
extern "C" __attribute__((visibility("default"))) HRESULT DllUnregisterServer() {
    DeleteKeyRecursive(HKEY_CLASSES_ROOT, hostKey);
    return AMovieDllRegisterServer2(FALSE);
}

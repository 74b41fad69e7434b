// The binary interface of VST plug-ins, version 2.4. Types and constants have their published names.
#pragma once

#include <cstddef>
#include <cstdint>

namespace Ardel::Audio::VSTHost {

#pragma pack(push, 8)

// Declared early, because the function types below take a pointer to the struct, which itself
// contains such functions.
struct AEffect;
using VstIntPtr = intptr_t;

// For calls in both directions: ours to a hosted plug-in, and the plug-in's to HostCallback.
using VstDispatcher = VstIntPtr (*)(AEffect* effect, int32_t opcode, int32_t index, VstIntPtr value,
                                    void* pointer, float option);
using VstProcess = void (*)(AEffect* effect, float** inputs, float** outputs, int32_t frames);
using VstProcessDouble = void (*)(AEffect* effect, double** inputs, double** outputs, int32_t frames);
using VstSetParameter = void (*)(AEffect* effect, int32_t index, float value);
using VstGetParameter = float (*)(AEffect* effect, int32_t index);
using VstEntryPoint = AEffect* (*)(VstDispatcher host);

// Created by the plug-in's entry point and read directly by the host, so the order and size of the
// members are fixed, including the unused ones.
struct AEffect {
    int32_t magic;
    VstDispatcher dispatcher;
    VstProcess process;
    VstSetParameter setParameter;
    VstGetParameter getParameter;
    int32_t numPrograms;
    // May shrink while the plug-in is loaded, so CVSTHostParamAdapter compares its index with the
    // current number on each access.
    int32_t numParams;
    int32_t numInputs;
    int32_t numOutputs;
    int32_t flags;
    VstIntPtr resvd1;
    VstIntPtr resvd2;
    int32_t initialDelay;
    int32_t unusedInts[2];
    float unusedFloat;
    void* object;
    void* user;
    // Saved with the state. DeSerializeFrom refuses a state that has another number.
    int32_t uniqueID;
    int32_t version;
    // IsUsable refuses a plug-in without this function, but doesn't check `process`.
    VstProcess processReplacing;
    VstProcessDouble processDoubleReplacing;
    char future[56];
};
// Holds only with pointers of 8 bytes: `magic` and `flags` are then each followed by 4 bytes of
// padding.
static_assert(sizeof(AEffect) == 192);

struct ERect {
    int16_t top;
    int16_t left;
    int16_t bottom;
    int16_t right;
};

struct VstMidiEvent {
    int32_t type;
    int32_t byteSize;
    int32_t deltaFrames;
    int32_t flags;
    int32_t noteLength;
    int32_t noteOffset;
    char midiData[4];
    char future[4];
};
static_assert(sizeof(VstMidiEvent) == 32);

constexpr int32_t VstMaxEvents = 2048;
// The first `numEvents` pointers count, and must not exceed VstMaxEvents. The struct doesn't own
// the events, so they must exist for as long as the plug-in may read them.
struct VstEvents {
    int32_t numEvents;
    VstIntPtr reserved;
    VstMidiEvent* events[VstMaxEvents];
};
static_assert(offsetof(VstEvents, events) == 16);

// A member is meaningful to the plug-in only as far as `flags` says so. UpdateTimeInfo also
// compares the flags with those of its previous call.
struct VstTimeInfo {
    double samplePos;
    double sampleRate;
    double nanoSeconds;
    double ppqPos;
    double tempo;
    double barStartPos;
    double cycleStartPos;
    double cycleEndPos;
    int32_t timeSigNumerator;
    int32_t timeSigDenominator;
    int32_t smpteOffset;
    int32_t smpteFrameRate;
    int32_t samplesToNextClock;
    int32_t flags;
};
static_assert(sizeof(VstTimeInfo) == 88);

struct VstSpeakerProperties {
    float azimuth;
    float elevation;
    float radius;
    float reserved;
    char name[64];
    int32_t type;
    char future[28];
};
static_assert(sizeof(VstSpeakerProperties) == 112);

// Followed in memory by the VstSpeakerProperties of at least eight speakers.
struct VstSpeakerArrangement {
    int32_t type;
    // The speakers start 8 bytes after the beginning of the struct, so eight of them need a block
    // of 8 + 8 * 112 = 904 bytes.
    int32_t numChannels;
};

struct VstPinProperties {
    char label[64];
    int32_t flags;
    int32_t arrangementType;
    char shortLabel[8];
    char future[48];
};
static_assert(sizeof(VstPinProperties) == 128);

#pragma pack(pop)

// Requests from the host to a plug-in, sent with Dispatch. The numbers are part of the binary
// interface, so the gaps must stay.
enum EEffectOpcode : int32_t {
    effOpen = 0,
    // The last request to an effect, which must not be used afterwards. It has to precede the
    // unloading of the library, whose code handles it.
    effClose = 1,
    // Takes the program in `value`, whereas effGetProgramNameIndexed takes it in `index`.
    effSetProgram = 2,
    effGetProgram = 3,
    effSetProgramName = 4,
    effGetProgramName = 5,
    effGetParamLabel = 6,
    effGetParamDisplay = 7,
    effGetParamName = 8,
    effSetSampleRate = 10,
    effSetBlockSize = 11,
    effMainsChanged = 12,
    effEditGetRect = 13,
    effEditOpen = 14,
    effEditClose = 15,
    effEditIdle = 19,
    // The plug-in stores the address of its own data through `pointer` and returns the size. The
    // host doesn't free this data.
    effGetChunk = 23,
    // With `index` 1, the chunk contains only the current program, with 0 all of them. The size is
    // passed in `value`.
    effSetChunk = 24,
    effProcessEvents = 25,
    effGetProgramNameIndexed = 29,
    effGetInputProperties = 33,
    effGetOutputProperties = 34,
    effGetPlugCategory = 35,
    effSetSpeakerArrangement = 42,
    effSetBypass = 44,
    effGetEffectName = 45,
    effGetVendorString = 47,
    effGetProductString = 48,
    effCanDo = 51,
    effGetTailSize = 52,
    effIdle = 53,
    // Each call moves on to the next plug-in of the shell, writes its name and returns its id, or
    // 0 at the end.
    effShellGetNextPlugin = 70
};

// Requests from a plug-in to HostCallback. The numbers overlap with those of EEffectOpcode: 1
// means effClose in one direction and audioMasterVersion in the other.
enum EMasterOpcode : int32_t {
    audioMasterAutomate = 0,
    audioMasterVersion = 1,
    // A shell asks for this while its entry point runs, so Load selects the id before it calls
    // CreateEffect.
    audioMasterCurrentId = 2,
    audioMasterGetTime = 7,
    audioMasterSizeWindow = 15,
    audioMasterGetSampleRate = 16,
    audioMasterGetBlockSize = 17,
    audioMasterGetVendorString = 32,
    audioMasterGetProductString = 33,
    audioMasterGetVendorVersion = 34,
    audioMasterCanDo = 37,
    audioMasterGetLanguage = 38,
    audioMasterBeginEdit = 43,
    audioMasterEndEdit = 44
};

constexpr int32_t effFlagsHasEditor = 1;
// Decides how the state is saved: as one block of the plug-in's own data, or as a value for each
// parameter.
constexpr int32_t effFlagsProgramChunks = 0x20;
constexpr int32_t effFlagsIsSynth = 0x100;

enum EPlugCategory : int32_t {
    kPlugCategUnknown = 0,
    kPlugCategEffect = 1,
    kPlugCategSynth = 2,
    kPlugCategAnalysis = 3,
    kPlugCategMastering = 4,
    kPlugCategShell = 10,
    kPlugCategGenerator = 11
};

constexpr int32_t kVstMidiType = 1;
constexpr int32_t kVstLangEnglish = 1;

constexpr int32_t kSpeakerArrUserDefined = -2;
constexpr int32_t kSpeakerArrEmpty = -1;
constexpr int32_t kSpeakerArrMono = 0;
constexpr int32_t kSpeakerArrStereo = 1;
constexpr int32_t kSpeakerUndefined = 0x7fffffff;

// Bits of VstTimeInfo::flags. Without a transport, UpdateTimeInfo sets 0x100, 0x200 and 0x800,
// together 0xB00.
constexpr int32_t kVstTransportChanged = 1;
constexpr int32_t kVstTransportPlaying = 2;
constexpr int32_t kVstTransportCycleActive = 4;
constexpr int32_t kVstTransportRecording = 8;
constexpr int32_t kVstNanosValid = 0x100;
constexpr int32_t kVstPpqPosValid = 0x200;
constexpr int32_t kVstTempoValid = 0x400;
constexpr int32_t kVstBarsValid = 0x800;
constexpr int32_t kVstCyclePosValid = 0x1000;
constexpr int32_t kVstTimeSigValid = 0x2000;
constexpr int32_t kVstSmpteValid = 0x4000;

// Plug-ins that report higher counts when they are loaded are refused.
constexpr int32_t MaxEffectChannels = 1024;
constexpr int32_t MaxEffectParams = 65536;
// The adapter creates a preset object for each program, so this also limits what a wrong count can
// allocate. The limit itself is still accepted.
constexpr int32_t MaxEffectPrograms = 65536;

// `dispatcher` must not be null, which CLibrary::CreateEffect checks before it returns an effect.
// What the other arguments mean depends on the opcode.
inline VstIntPtr Dispatch(AEffect& effect, EEffectOpcode opcode, int32_t index = 0, VstIntPtr value = 0,
                          void* pointer = nullptr, float option = 0) {
    return effect.dispatcher(&effect, opcode, index, value, pointer, option);
}

// A text from a plug-in. The buffer is large because some plug-ins write more than the interface allows.
struct CEffectText {
    // For callers that also need the result of the request, such as EnumerateShellPlugins. They
    // pass `text` to Dispatch and terminate it themselves.
    CEffectText() = default;
    CEffectText(AEffect& effect, EEffectOpcode opcode, int32_t index = 0) {
        Dispatch(effect, opcode, index, 0, text);
        // Ends the text even if the plug-in has filled the whole buffer. If it writes nothing, the
        // text is empty, and ReadInfo then uses the file's title as the name.
        text[sizeof text - 1] = 0;
    }
    char text[1024] = {};
};

} // namespace Ardel::Audio::VSTHost

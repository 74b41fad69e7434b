// A small plug-in for tests of the plug-in host. It doubles its input and records the calls that it gets.
// Tests create it directly, or load a library that is built from Library.cpp.
#pragma once

#include "pluginhost/vst/VstInterface.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <map>
#include <memory>
#include <sstream>
#include <string>
#include <thread>
#include <vector>

struct CGuest {
    using AEffect = Ardel::Audio::VSTHost::AEffect;
    using VstIntPtr = Ardel::Audio::VSTHost::VstIntPtr;
    using VstDispatcher = Ardel::Audio::VSTHost::VstDispatcher;

    explicit CGuest(int32_t inputs = 2, int32_t outputs = 2, VstDispatcher host = nullptr) : host(host) {
        effect.dispatcher = &Dispatch;
        effect.setParameter = [](AEffect* e, int32_t i, float value) {
            Of(e).params.at(static_cast<size_t>(i)) = value;
            ++Of(e).parameterWrites;
            Of(e).hasNews = Of(e).isLate;
        };
        effect.getParameter = [](AEffect* e, int32_t i) { return Of(e).params.at(static_cast<size_t>(i)); };
        effect.processReplacing = &Process;
        effect.numInputs = inputs;
        effect.numOutputs = outputs;
        effect.numParams = static_cast<int32_t>(params.size());
        effect.numPrograms = 2;
        effect.uniqueID = 1234;
        effect.object = this;
    }
    CGuest(const CGuest&) = delete;

    // From now on, the saved state (the chunk) contains the parameter values of all programs.
    void UseBank() {
        effect.flags |= Ardel::Audio::VSTHost::effFlagsProgramChunks;
        bank.resize(static_cast<size_t>(effect.numPrograms), params);
    }
    void TellValues() {
        hasNews = false;
        for (int32_t i = 0; host && i < effect.numParams; ++i)
            host(&effect, Ardel::Audio::VSTHost::audioMasterAutomate, i, 0, nullptr,
                 params[static_cast<size_t>(i)]);
    }

    static CGuest& Of(AEffect* effect) { return *static_cast<CGuest*>(effect->object); }

    AEffect effect{};
    VstDispatcher host;
    std::string name = "Doubler";
    int32_t category = 1;
    std::vector<float> params{0.1F, 0.2F, 0.3F};
    int32_t program = 0;
    std::string programName = "Init";
    bool namesPrograms = true;            // whether the host can ask for the names of all programs
    std::vector<std::vector<float>> bank; // the values of each program; empty: a change of program loses them
    bool isLate = false;                  // reports new values only when the test calls TellValues
    bool hasNews = false;
    std::string chunk;                     // the saved state, if the plug-in has effFlagsProgramChunks
    int32_t chunkKind = -1;                // of the last loaded state: 0 for a bank, 1 for a single program
    bool isChunkText = false;              // whether a null character followed the last loaded state
    std::unique_ptr<std::string> answer;   // the host may read it until it asks for the state again
    std::function<void()> onChunk = [] {}; // called before the state is saved or loaded
    std::function<void(int32_t opcode)> onCall = [](int32_t) {}; // called before the plug-in responds
    std::vector<std::string> abilities;

    std::map<int32_t, int> calls; // by opcode
    int parameterWrites = 0;
    std::vector<int32_t> blocks;
    std::vector<Ardel::Audio::VSTHost::VstMidiEvent> events;
    int32_t blockSize = 0;
    float sampleRate = 0;
    void* editorParent = nullptr;
    Ardel::Audio::VSTHost::ERect editorRectangle{0, 0, 60, 120};

private:
    void WriteBank() {
        bank[static_cast<size_t>(program)] = params;
        chunk = "bank";
        for (const auto& values : bank)
            for (const float value : values)
                chunk += " " + std::to_string(value);
    }
    // If the host passes the bank as a single program by mistake, all values become 0.
    void ReadBank() {
        std::istringstream text(chunk.substr(4));
        for (auto& values : bank)
            for (float& value : values)
                chunkKind == 0 ? void(text >> value) : void(value = 0);
        params = bank[static_cast<size_t>(program)];
        hasNews = isLate;
    }

    static void Process(AEffect* e, float** inputs, float** outputs, int32_t frames) {
        Of(e).blocks.push_back(frames);
        for (int32_t i = 0; i < e->numOutputs; ++i)
            for (int32_t frame = 0; frame < frames; ++frame)
                outputs[i][frame] = i < e->numInputs ? inputs[i][frame] * 2 : 0;
    }

    static VstIntPtr Dispatch(AEffect* e, int32_t opcode, int32_t index, VstIntPtr value, void* pointer,
                              float option) {
        using namespace Ardel::Audio::VSTHost;
        CGuest& guest = Of(e);
        ++guest.calls[opcode];
        guest.onCall(opcode);
        const auto answer = [pointer](const std::string& text) {
            std::strcpy(static_cast<char*>(pointer), text.c_str());
            return 1;
        };
        switch (opcode) {
        case effSetProgram: // also replaces all parameter values
            if (!guest.bank.empty()) guest.bank[static_cast<size_t>(guest.program)] = guest.params;
            guest.program = static_cast<int32_t>(value);
            std::fill(guest.params.begin(), guest.params.end(), 0.5F);
            if (!guest.bank.empty()) guest.params = guest.bank[static_cast<size_t>(value)];
            guest.hasNews = true;
            if (!guest.isLate) guest.TellValues();
            return 0;
        case effGetProgram:
            return guest.program;
        case effSetProgramName:
            guest.programName = static_cast<const char*>(pointer);
            return 0;
        case effGetProgramName:
            return answer(guest.programName);
        case effGetProgramNameIndexed:
            return answer(guest.namesPrograms ? "Program " + std::to_string(index) : "");
        case effGetParamName:
            return answer(index == 0 ? "Gain" : index == 1 ? "Tone" : "Width");
        case effGetParamLabel:
            return answer("%");
        case effGetParamDisplay:
            return answer(
                std::to_string(static_cast<int>(guest.params.at(static_cast<size_t>(index)) * 100)));
        case effSetSampleRate:
            guest.sampleRate = option;
            return 0;
        case effSetBlockSize:
            guest.blockSize = static_cast<int32_t>(value);
            return 0;
        case effGetPlugCategory:
            return guest.category;
        case effGetEffectName:
            return answer(guest.name);
        case effGetVendorString:
            return answer("Guests");
        case effCanDo:
            return std::count(guest.abilities.begin(), guest.abilities.end(),
                              static_cast<const char*>(pointer));
        case effGetChunk:
            guest.onChunk();
            if (!guest.bank.empty()) guest.WriteBank();
            guest.answer = std::make_unique<std::string>(guest.chunk);
            *static_cast<void**>(pointer) = guest.answer->data();
            return static_cast<VstIntPtr>(guest.answer->size());
        case effSetChunk:
            guest.onChunk();
            guest.chunk.assign(static_cast<const char*>(pointer), static_cast<size_t>(value));
            guest.chunkKind = index;
            guest.isChunkText = static_cast<const char*>(pointer)[value] == 0;
            if (!guest.bank.empty()) guest.ReadBank();
            return 1;
        case effProcessEvents: {
            const auto& sent = *static_cast<const VstEvents*>(pointer);
            for (int32_t i = 0; i < sent.numEvents; ++i)
                guest.events.push_back(*sent.events[i]);
            return 1;
        }
        case effEditGetRect:
            *static_cast<ERect**>(pointer) = &guest.editorRectangle;
            return 1;
        case effEditOpen:
            guest.editorParent = pointer;
            return 1;
        case effEditClose:
            guest.editorParent = nullptr;
            return 0;
        default:
            return 0;
        }
    }
};

// Shared by all plug-ins of a library. Tests access it as the library's variable guestRecord.
struct CGuestRecord {
    int entered = 0;                          // calls of the entry point
    int open = 0;                             // existing plug-ins
    bool talk = false;                        // new plug-ins keep calling the host on another thread
    void (*prepare)(CGuest& guest) = nullptr; // changes a new plug-in before the host gets it
    CGuest* last = nullptr;
    std::thread::id endedOn; // the thread on which a plug-in was last destroyed
    std::vector<CGuest*> guests;
};

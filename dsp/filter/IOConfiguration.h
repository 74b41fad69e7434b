// Describes the audio channels with which a filter can be connected.
#pragma once

#include "foundation/containers/Collections.h"
#include "foundation/description/ObjectInfo.h"

#include <cstdint>

namespace Ardel::Audio::DSP {

class IInputInfo : public virtual DataModel::IConstObjectInfo {};
class IOutputInfo : public virtual DataModel::IConstObjectInfo {};

class CInputInfo : public DataModel::CObjectInfo, public virtual IInputInfo {
public:
    explicit CInputInfo(const char* name = "In") : CObjectInfo(name) {}
};

class COutputInfo : public DataModel::CObjectInfo, public virtual IOutputInfo {
public:
    explicit COutputInfo(const char* name = "Out") : CObjectInfo(name) {}
};

// None of our filters has a bus, and the two values have no meaning yet.
class IBusInfo : public virtual DataModel::IConstObjectInfo {
public:
    virtual int32_t GetBusValue1() const = 0;
    virtual int32_t GetBusValue2() const = 0;
};

class CBusInfo : public DataModel::CObjectInfo, public virtual IBusInfo {
public:
    explicit CBusInfo(int32_t value1 = -1, int32_t value2 = -1, const char* name = "")
        : CObjectInfo(name), value1_(value1), value2_(value2) {}

    int32_t GetBusValue1() const override { return value1_; }
    int32_t GetBusValue2() const override { return value2_; }
    using CObjectInfo::CopyFrom;
    virtual void CopyFrom(const IBusInfo& other);

private:
    int32_t value1_;
    int32_t value2_;
};

class IIOConfiguration : public virtual DataModel::IConstObjectInfo {
public:
    virtual const Containers::IConstVector<IInputInfo>& GetInputs() const = 0;
    virtual const Containers::IConstVector<IOutputInfo>& GetOutputs() const = 0;
    virtual const Containers::IConstVector<IBusInfo>& GetInputBuses() const = 0;
    virtual const Containers::IConstVector<IBusInfo>& GetOutputBuses() const = 0;
};

class CIOConfiguration : public DataModel::CObjectInfo, public virtual IIOConfiguration {
public:
    template <class C, class I>
    using TChannels = CoreUtilities::TDynamicCollection<C, I, Containers::IConstVector<I>>;

    // inputsInfo and outputsInfo, if given, point to arrays that contain a description for each channel.
    explicit CIOConfiguration(int32_t inputsCount = 0, int32_t outputsCount = 0, const char* name = "",
                              const CInputInfo* inputsInfo = nullptr,
                              const COutputInfo* outputsInfo = nullptr);

    const Containers::IConstVector<IInputInfo>& GetInputs() const override { return inputs; }
    const Containers::IConstVector<IOutputInfo>& GetOutputs() const override { return outputs; }
    const Containers::IConstVector<IBusInfo>& GetInputBuses() const override { return inputBuses; }
    const Containers::IConstVector<IBusInfo>& GetOutputBuses() const override { return outputBuses; }

    TChannels<CInputInfo, IInputInfo> inputs;
    TChannels<COutputInfo, IOutputInfo> outputs;
    TChannels<CBusInfo, IBusInfo> inputBuses;
    TChannels<CBusInfo, IBusInfo> outputBuses;
};

// The main configuration of a filter, which is this object itself, and the list of its other configurations.
class IProcessInfo : public virtual IIOConfiguration {
public:
    virtual const Containers::IConstVector<IIOConfiguration>& GetIOConfigurations() const = 0;
    virtual int32_t GetPreferredIOConfiguration() const = 0; // -1: the main one
};

class CProcessInfo : public CIOConfiguration, public virtual IProcessInfo {
public:
    CProcessInfo(int32_t inputsCount, int32_t outputsCount, const CInputInfo* inputsInfo = nullptr,
                 const COutputInfo* outputsInfo = nullptr)
        : CIOConfiguration(inputsCount, outputsCount, "Main", inputsInfo, outputsInfo) {}

    const Containers::IConstVector<IIOConfiguration>& GetIOConfigurations() const override {
        return configurations;
    }
    int32_t GetPreferredIOConfiguration() const override { return -1; }

    TChannels<CIOConfiguration, IIOConfiguration> configurations;
};

// If one side has no channels, it gets the number of the other side. If neither has any, both are 2.
void GetChannelCounts(const IIOConfiguration& configuration, int& inputs, int& outputs);

} // namespace Ardel::Audio::DSP

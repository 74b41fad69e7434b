// What the tests of links share: parameters with a range and a diary of what happens to an
// object.
#pragma once

#include "datamodel/CaptureParam.h"

#include <gtest/gtest.h>

#include <string>
#include <utility>

namespace Ardel::DataModel::Objects {

struct CTestParam : CCaptureParam {
    explicit CTestParam(double value = 0, double min = 0, double max = 1) {
        GetInfo().SetMax(max);
        GetInfo().SetMin(min);
        SetValue(value);
    }
};

// Keeps its value as a host does, as a position in single precision, and says so once more.
struct CHostParam : CTestParam {
    using CTestParam::CTestParam;
    void SetValue(double value) override {
        CTestParam::SetValue(value);
        const double min = GetInfo().GetMin();
        const double range = GetInfo().GetMax() - min;
        CTestParam::SetValue(min + range * static_cast<float>((GetValue() - min) / range));
    }
};

// "[" and "]" for the begin and the end of a gesture, "v" for a new value. It goes before
// what it is about.
class CDiary {
public:
    template <class Object>
    explicit CDiary(Object& object)
        : events_{&object.GetBeginCaptureEvent(), &object.GetEndCaptureEvent(),
                  &object.GetValueChangedEvent()} {
        for (int i = 0; i < 3; ++i)
            events_[i]->AddListener(notes_[i]);
    }
    ~CDiary() {
        for (int i = 0; i < 3; ++i)
            events_[i]->RemoveListener(&notes_[i]);
    }
    std::string Take() { return std::exchange(text_, ""); }

private:
    std::string text_;
    Core::IEventProvider* events_[3];
    Core::CFunctionCommand notes_[3]{Core::CFunctionCommand([this] { text_ += '['; }),
                                     Core::CFunctionCommand([this] { text_ += ']'; }),
                                     Core::CFunctionCommand([this] { text_ += 'v'; })};
};

} // namespace Ardel::DataModel::Objects

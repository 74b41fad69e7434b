// Connects two parameters in both directions: changes and gestures of either one are passed on to the other.
#pragma once

#include "datamodel/links/ParamMapping.h"
#include "math/ResponseCurve.h"

#include <limits>

namespace Ardel::DataModel::Objects {

// The response curve converts values of the first parameter to values of the second. Unless the connection is
// relative, enabling or resuming it sets the second parameter to match the first, and so does changing the
// conversion.
class CCaptureParamConnection : public virtual Core::IEnable,
                                public CMappingSettings,
                                public virtual IDisconnectAndPause {
public:
    CCaptureParamConnection() { SetResponseCurve(CurveLinear); }
    CCaptureParamConnection(const CCaptureParamConnection&) = delete;
    CCaptureParamConnection& operator=(const CCaptureParamConnection&) = delete;
    ~CCaptureParamConnection() override { Disconnect(); }

    void SetFirst(ICaptureParam* param) { SetParam(first_, param); }
    void SetSecond(ICaptureParam* param) { SetParam(second_, param); }

    void SetResponseCurve(EParamValueCurve code);
    // If relative, a change adds the difference between the mapped new and old values to the other parameter.
    void SetRelative(bool relative);
    bool IsRelative() const { return relative_; }
    bool FollowsChangesOnly() const override { return relative_; }
    // If a parameter can't take a value, for example because of its range, a constrained connection changes
    // the other parameter to match the value that it has taken instead.
    void SetConstraint(bool constraint) { constraint_ = constraint; }

    bool IsEnabled() const override { return enabled_; }
    void SetEnabled(bool enabled) override;
    Core::IEventProvider& GetEnableChangedEvent() override { return enableChanged_; }
    void SetPaused(bool paused) override; // gestures are passed on even during a pause
    void Disconnect() override;

private:
    struct CEnd {
        static constexpr double NotWritten = std::numeric_limits<double>::quiet_NaN(); // equals no value

        ICaptureParam* param = nullptr;
        bool hasOwnGesture = false;      // the connection has begun a gesture on this parameter
        double lastValue = 0;            // after the latest synchronisation
        double lastWritten = NotWritten; // set by the connection; NotWritten after somebody else's change
    };

    void SetParam(CEnd& end, ICaptureParam* param);
    void SetListening(bool on);
    void OnMappingChanged() override {
        if (enabled_) Synchronize(first_, second_);
    }
    void OnInfoChanged();
    double Map(const CEnd& from, double value) const;
    void Synchronize(CEnd& from, CEnd& to);

    static void BeginGesture(CEnd& end);
    static void EndGesture(CEnd& end);
    static bool IsOwnWrite(const CEnd& end, double value);
    void OnFirstCaptured() { BeginGesture(second_); }
    void OnFirstChanged();
    void OnFirstReleased() { EndGesture(second_); }
    void OnSecondCaptured() { BeginGesture(first_); }
    void OnSecondChanged();
    void OnSecondReleased() { EndGesture(first_); }

    CEnd first_;
    CEnd second_;
    CResponseFunctions response_{};
    bool relative_ = false;
    bool constraint_ = false;
    bool enabled_ = false;
    bool paused_ = false;
    int nesting_ = 0; // how many calls of Synchronize are running within one another
    Core::CEventProvider enableChanged_;

    using CCommand = Core::TCommand<CCaptureParamConnection>;
    CCommand firstCaptured_{this, &CCaptureParamConnection::OnFirstCaptured};
    CCommand firstChanged_{this, &CCaptureParamConnection::OnFirstChanged};
    CCommand firstReleased_{this, &CCaptureParamConnection::OnFirstReleased};
    CCommand secondCaptured_{this, &CCaptureParamConnection::OnSecondCaptured};
    CCommand secondChanged_{this, &CCaptureParamConnection::OnSecondChanged};
    CCommand secondReleased_{this, &CCaptureParamConnection::OnSecondReleased};
    CCommand infoChanged_{this, &CCaptureParamConnection::OnInfoChanged};
};

} // namespace Ardel::DataModel::Objects

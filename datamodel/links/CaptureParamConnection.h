// Two parameters in step: a change or a gesture of either one reaches the other.
#pragma once

#include "datamodel/links/ParamMapping.h"
#include "math/ResponseCurve.h"

#include <limits>

namespace Ardel::DataModel::Objects {

// The first parameter's value is bent on its way to the second, the second's is bent back.
// Enabling, resuming and changed settings make the second follow the first.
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
    // Relative: each parameter moves by as much as the other's mapped value does.
    void SetRelative(bool relative);
    bool IsRelative() const { return relative_; }
    bool FollowsChangesOnly() const override { return relative_; }
    // Constrained: a value that one parameter can't take is taken back from the other, too.
    void SetConstraint(bool constraint) { constraint_ = constraint; }

    bool IsEnabled() const override { return enabled_; }
    void SetEnabled(bool enabled) override;
    Core::IEventProvider& GetEnableChangedEvent() override { return enableChanged_; }
    void SetPaused(bool paused) override; // gestures still pass during a pause
    void Disconnect() override;

private:
    struct CEnd {
        ICaptureParam* param = nullptr;
        bool captured = false; // by the connection
        double lastValue = 0;  // after the latest synchronisation
        // What the connection wrote last, until the parameter is changed by somebody else.
        double written = std::numeric_limits<double>::quiet_NaN();
    };

    void SetParam(CEnd& end, ICaptureParam* param);
    void Listen(bool on);
    void OnMappingChanged() override {
        if (enabled_) Synchronize(first_, second_);
    }
    void OnInfoChanged();
    double Map(const CEnd& from, double value) const;
    void Synchronize(CEnd& from, CEnd& to);

    static void Capture(CEnd& end);
    static void Release(CEnd& end);
    void OnChanged(CEnd& from, CEnd& to);
    void OnFirstCaptured() { Capture(second_); }
    void OnFirstChanged() { OnChanged(first_, second_); }
    void OnFirstReleased() { Release(second_); }
    void OnSecondCaptured() { Capture(first_); }
    void OnSecondChanged() { OnChanged(second_, first_); }
    void OnSecondReleased() { Release(first_); }

    CEnd first_;
    CEnd second_;
    CResponseFunctions response_{};
    bool relative_ = false;
    bool constraint_ = false;
    bool enabled_ = false;
    bool paused_ = false;
    int depth_ = 0; // of synchronisations that have caused one another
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

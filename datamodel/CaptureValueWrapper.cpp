#include "datamodel/CaptureValueWrapper.h"

namespace Ardel::DataModel {

template <class Kind>
TConstCaptureValueWrapper<Kind>::TConstCaptureValueWrapper(std::function<T()> getter,
                                                           const CSourceEvents& source)
    : connected_(getter != nullptr), source_(source), getter_(std::move(getter)) {
    if (source_.captureBegun) source_.captureBegun->AddListener(captureBegunCommand_);
    if (source_.captureEnded) source_.captureEnded->AddListener(captureEndedCommand_);
    if (source_.valueChanged) source_.valueChanged->AddListener(valueChangedCommand_);
}

template <class Kind>
void TConstCaptureValueWrapper<Kind>::Disconnect() {
    DisconnectSource();
    connected_ = false;
    this->captured_ = false;
}

template <class Kind>
void TConstCaptureValueWrapper<Kind>::DisconnectSource() {
    if (source_.captureBegun) source_.captureBegun->RemoveListener(&captureBegunCommand_);
    if (source_.captureEnded) source_.captureEnded->RemoveListener(&captureEndedCommand_);
    if (source_.valueChanged) source_.valueChanged->RemoveListener(&valueChangedCommand_);
    source_ = {};
}

// Each event of the object is passed on, even if the wrapper is captured already.
template <class Kind>
void TConstCaptureValueWrapper<Kind>::OnSourceCaptureBegun() {
    this->captured_ = true;
    this->beginCapture_.Notify();
}

template <class Kind>
void TConstCaptureValueWrapper<Kind>::OnSourceCaptureEnded() {
    this->captured_ = false;
    this->endCapture_.Notify();
}

template class TConstCaptureValueWrapper<CParamKind>;
template class TConstCaptureValueWrapper<CStringKind>;

void CCaptureValueWrapper::SetValue(double value) {
    // Limits the recursion if a skin links a property to itself.
    const Core::CChainStep step;
    if (!step) return;
    if (connected_ && calls_.set) calls_.set(value);
    if (!source_.valueChanged) valueChanged_.Notify();
}

void CCaptureValueWrapper::BeginCapture() {
    if (connected_ && calls_.beginCapture) calls_.beginCapture();
    if (!calls_.beginCapture || !source_.captureBegun) SetCaptured(true);
}

void CCaptureValueWrapper::EndCapture() {
    if (connected_ && calls_.endCapture) calls_.endCapture();
    if (!calls_.endCapture || !source_.captureEnded) SetCaptured(false);
}

} // namespace Ardel::DataModel

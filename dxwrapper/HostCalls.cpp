#include "dxwrapper/HostCalls.h"

#include "foundation/system/MessageLoop.h"
#include "gui/window/WindowClassManager.h"
#include "plugin/AudioPluginModel.h"

#include <utility>

namespace Ardel::Audio::DX {

namespace {

thread_local CHostCalls* outermost = nullptr;

} // namespace

CHostCall::CHostCall(CUnknown* object, std::shared_ptr<CReferences> references) {
    if (!GUI::IsWindowThread()) return;
    call_.emplace();
    if (!references || !references->AddUnlessEnded()) return;
    object_ = object;
    references_ = std::move(references);
}

CHostCall::~CHostCall() {
    if (!object_ || references_->RemoveUnlessLast()) return;
    GUI::CModalCall::RunAfterAll([object = object_] { object->GetNonDelegatingUnknown()->Release(); });
}

CHostCalls::CHostCalls() {
    if (!outermost) outermost = this;
}

CHostCalls::~CHostCalls() {
    if (outermost != this) return;
    outermost = nullptr;
    for (CCall& call : calls_)
        Deliver(std::move(call));
}

bool CHostCalls::AreWaiting() { return outermost || Plugin::IsModelsThread(); }

void CHostCalls::Deliver(CCall call) {
    const auto send = [](auto& known) { known.Send(); };
    if (!Plugin::IsModelsThread()) return std::visit(send, call);
    static System::CMessageLoopThread messenger;
    messenger.Post(
        new Core::CFunctionCommand([send, call = std::move(call)]() mutable { std::visit(send, call); }),
        true);
}

bool CHostCalls::AreChangesOfOneParam(const CCall& a, const CCall& b) {
    const auto* const first = std::get_if<CParamCall>(&a);
    const auto* const second = std::get_if<CParamCall>(&b);
    return first && second && first->edit == CMediaParams::ChangeValue &&
           second->edit == CMediaParams::ChangeValue && first->row == second->row &&
           first->params.Get() == second->params.Get();
}

void CHostCalls::Keep(CCall call) {
    if (!outermost) return Deliver(std::move(call));
    auto& calls = outermost->calls_;
    if (calls.empty()) calls.reserve(UsualCalls);
    // Some hosts write back what they hear, and only the later value holds by then.
    if (!calls.empty() && AreChangesOfOneParam(calls.back(), call)) calls.pop_back();
    calls.push_back(std::move(call));
}

} // namespace Ardel::Audio::DX

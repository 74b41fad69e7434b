#include "dxwrapper/HostCalls.h"

#include "foundation/system/MessageLoop.h"
#include "gui/window/WindowClassManager.h"
#include "plugin/AudioPluginModel.h"

#include <utility>

namespace Ardel::Audio::DX {

namespace {

thread_local CHostCallQueue* outermost = nullptr;

} // namespace

CHostCallGuard::CHostCallGuard(CUnknown* object, std::shared_ptr<CReferences> references) {
    if (!GUI::IsWindowThread()) return;
    call_.emplace();
    if (!references || !references->AddIfAlive()) return;
    object_ = object;
    references_ = std::move(references);
}

CHostCallGuard::~CHostCallGuard() {
    if (!object_ || references_->RemoveUnlessLast()) return;
    GUI::CModalCall::RunAfterAll([object = object_] { object->GetNonDelegatingUnknown()->Release(); });
}

CHostCallQueue::CHostCallQueue() {
    if (!outermost) outermost = this;
}

CHostCallQueue::~CHostCallQueue() {
    if (outermost != this) return;
    outermost = nullptr;
    for (CCall& call : calls_)
        SendOrPost(std::move(call));
}

bool CHostCallQueue::MustDefer() { return outermost || Plugin::IsModelsThread(); }

void CHostCallQueue::SendOrPost(CCall call) {
    const auto send = [](auto& known) { known.Send(); };
    if (!Plugin::IsModelsThread()) return std::visit(send, call);
    static System::CMessageLoopThread messenger;
    constexpr bool destroyAfter = true;
    messenger.Post(
        new Core::CFunctionCommand([send, call = std::move(call)]() mutable { std::visit(send, call); }),
        destroyAfter);
}

bool CHostCallQueue::AreChangesOfOneParam(const CCall& a, const CCall& b) {
    const auto* const first = std::get_if<CParamCall>(&a);
    const auto* const second = std::get_if<CParamCall>(&b);
    return first && second && first->edit == CMediaParams::ChangeValue &&
           second->edit == CMediaParams::ChangeValue && first->row == second->row &&
           first->params.Get() == second->params.Get();
}

void CHostCallQueue::Defer(CCall call) {
    // Without a queue, only the models' thread defers calls. SendOrPost then posts them to another thread.
    if (!outermost) return SendOrPost(std::move(call));
    auto& calls = outermost->calls_;
    if (calls.empty()) calls.reserve(UsualCalls);
    // Some hosts send reported values back. An old one would replace the current value, so it is dropped.
    if (!calls.empty() && AreChangesOfOneParam(calls.back(), call)) calls.pop_back();
    calls.push_back(std::move(call));
}

} // namespace Ardel::Audio::DX

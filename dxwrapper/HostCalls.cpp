#include "dxwrapper/HostCalls.h"

#include "foundation/system/MessageLoop.h"
#include "plugin/AudioPluginModel.h"

#include <utility>

namespace Ardel::Audio::DX {

namespace {

thread_local CHostCalls* outermost = nullptr;

} // namespace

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

void CHostCalls::Keep(CCall call) {
    if (!outermost) return Deliver(std::move(call));
    auto& calls = outermost->calls_;
    if (calls.empty()) calls.reserve(UsualCalls);
    calls.push_back(std::move(call));
}

} // namespace Ardel::Audio::DX

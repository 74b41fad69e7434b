#include "dxwrapper/HostCalls.h"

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
        std::visit([](auto& known) { known.Send(); }, call);
}

bool CHostCalls::AreWaiting() { return outermost; }

void CHostCalls::Keep(CCall call) {
    auto& calls = outermost->calls_;
    if (calls.empty()) calls.reserve(UsualCalls);
    calls.push_back(std::move(call));
}

} // namespace Ardel::Audio::DX

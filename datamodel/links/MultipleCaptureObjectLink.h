// Links with any number of sources and destinations, called multi-links.
#pragma once

#include "datamodel/CaptureObject.h"
#include "datamodel/links/JointRemoval.h"
#include "foundation/core/ChainStep.h"

#include <algorithm>
#include <map>
#include <utility>

namespace Ardel::DataModel {

// Combines the values of all sources and writes the result to the destinations. An object may be both, for
// example to keep a group of parameters equal. A link that triggers on modify writes only when a source
// changes, others also when an object is added, a source is removed, a setting changes, or the link is
// enabled or resumed.
template <class Kind>
class TMultipleCaptureObjectLink : public virtual Core::IEnable, public virtual IDisconnectAndPause {
public:
    using Source = TConstObjectOf<Kind>;
    using Destination = TObjectOf<Kind>;

    TMultipleCaptureObjectLink() = default;
    TMultipleCaptureObjectLink(const TMultipleCaptureObjectLink&) = delete;
    TMultipleCaptureObjectLink& operator=(const TMultipleCaptureObjectLink&) = delete;
    ~TMultipleCaptureObjectLink() override { TMultipleCaptureObjectLink::Disconnect(); }

    void SetTriggerOnModify(bool on) { triggerOnModify_ = on; }
    bool FollowsChangesOnly() const override { return triggerOnModify_; }

    // Sources are combined in the order of their places, and destinations are written in this order. A place
    // must be free before an object is added to it. The Add functions ignore null, and the Remove functions
    // ignore free places.
    static constexpr int AtEnd = -1;
    void AddSource(Source* source, int place = AtEnd) {
        if (!source) return;
        sources_.try_emplace(place == AtEnd ? GetEnd(sources_) : place, *this, source);
        if (!triggerOnModify_) UpdateIfActive(source);
    }
    void AddDestination(Destination* destination, int place = AtEnd) {
        if (!destination) return;
        destinations_[place == AtEnd ? GetEnd(destinations_) : place].object = destination;
        destination->GetInfo().GetInfoChangedEvent().AddListener(infoChanged_);
        Update();
    }

    void RemoveSource(int place) {
        if (sources_.erase(place) == 0) return;
        // OnSourcesRemoved is called only once for all sources that are removed together.
        if (std::exchange(isRemovingSources_, true)) return;
        CJointRemoval::CallAfterwards(life_, [this] { OnSourcesRemoved(); });
    }
    void RemoveDestination(int place) {
        const auto found = destinations_.find(place);
        if (found != destinations_.end() && found->second.object) Remove(found->second);
    }

    bool IsEnabled() const override { return enabled_; }
    Core::IEventProvider& GetEnableChangedEvent() override { return enableChanged_; }
    void SetEnabled(bool enabled) override {
        if (enabled == enabled_) return;
        enabled_ = enabled;
        if (!enabled) {
            EndOwnGestures();
        } else {
            const auto isCaptured = [](const auto& entry) { return entry.second.source->IsCaptured(); };
            // nullptr instead of a source, because several sources may be captured.
            if (std::any_of(sources_.begin(), sources_.end(), isCaptured)) OnSourceCaptured(nullptr);
            Update();
        }
        enableChanged_.Notify();
    }

    void SetPaused(bool paused) override {
        if (paused == paused_) return;
        paused_ = paused;
        if (paused_ || !enabled_) return;
        SetEnabled(false);
        SetEnabled(true);
    }

    void Disconnect() override {
        ForEachDestination([this](CTarget& target) { Remove(target); });
        sources_.clear();
    }

protected:
    // Writes the destinations. `changed` is null if no source has changed, but for example a setting.
    virtual void ForwardValue(Source* changed) = 0;
    virtual void OnInfoChanged() {}

    // Called when something other than a source's value has changed. Links that trigger on modify ignore it.
    void Update() {
        if (!triggerOnModify_) UpdateIfActive(nullptr);
    }
    // Unlike Update, this also writes while the link is paused.
    void OnSettingChanged() {
        if (enabled_ && !triggerOnModify_) Forward(nullptr);
    }

    // Calls `write` for each destination that the link may change.
    template <class Write>
    void WriteDestinations(Write write) {
        ForEachDestination([this, &write](const CTarget& target) {
            const bool keepsRestoredValue = triggerOnModify_ && target.object->IsRestoring();
            if (!keepsRestoredValue) write(*target.object);
        });
    }

    struct CItem {
        CItem(TMultipleCaptureObjectLink& link, Source* s)
            : source(s), valueChanged([&link, s] { link.UpdateIfActive(s); }),
              captured([&link, s] { link.OnSourceCaptured(s); }),
              released([&link, s] { link.OnSourceReleased(s); }),
              infoChanged([&link] { link.OnInfoChanged(); }) {
            source->GetValueChangedEvent().AddListener(valueChanged);
            source->GetBeginCaptureEvent().AddListener(captured);
            source->GetEndCaptureEvent().AddListener(released);
            source->GetInfo().GetInfoChangedEvent().AddListener(infoChanged);
        }
        CItem(const CItem&) = delete;
        CItem& operator=(const CItem&) = delete;
        ~CItem() {
            source->GetValueChangedEvent().RemoveListener(&valueChanged);
            source->GetBeginCaptureEvent().RemoveListener(&captured);
            source->GetEndCaptureEvent().RemoveListener(&released);
            source->GetInfo().GetInfoChangedEvent().RemoveListener(&infoChanged);
        }

        Source* const source;
        Core::CFunctionCommand valueChanged;
        Core::CFunctionCommand captured;
        Core::CFunctionCommand released;
        Core::CFunctionCommand infoChanged;
    };
    std::map<int, CItem> sources_; // the keys are the sources' places

private:
    struct CTarget {
        Destination* object = nullptr; // null if it was removed
        bool captured = false;         // the link has begun a gesture on the destination
    };

    template <class Object>
    static int GetEnd(const std::map<int, Object>& objects) {
        return objects.empty() ? 0 : objects.rbegin()->first + 1;
    }

    // `function` changes objects. This may remove destinations, or disconnect the link because its collection
    // item is removed, but it must not destroy the link. Removed destinations keep their entries, so that the
    // loop can continue.
    template <class Function>
    void ForEachDestination(Function function) {
        for (auto& [place, target] : destinations_)
            if (target.object) function(target);
    }

    void Remove(CTarget& target) {
        const CTarget removed = std::exchange(target, {});
        // The listener is removed only once, because the object may have been added at several places. The
        // overload without `destroy` would remove it for all of them.
        Core::ICommand* listener = &infoChanged_;
        constexpr bool destroy = false;
        removed.object->GetInfo().GetInfoChangedEvent().RemoveListener(listener, destroy);
        // If the object is also a source, EndCapture may call OnSourceReleased. `releasing_` keeps that from
        // ending the gestures of the other destinations.
        const bool wasReleasing = std::exchange(releasing_, true);
        if (removed.captured) removed.object->EndCapture();
        releasing_ = wasReleasing;
    }

    void OnSourcesRemoved() {
        isRemovingSources_ = false;
        Update();
        // The link won't notice when the gesture of a removed source ends. So it releases its destinations
        // now, unless somebody else has captured another source.
        const auto isHeld = [this](const auto& entry) { return IsCapturedByOthers(*entry.second.source); };
        if (std::none_of(sources_.begin(), sources_.end(), isHeld)) EndOwnGestures();
    }

    void UpdateIfActive(Source* changed) {
        if (enabled_ && !paused_ && !forwarding_) Forward(changed);
    }

    void Forward(Source* changed) {
        constexpr int sourcesPerStep = 10;
        Core::CChainStep step;
        if (!step || !step.Spend(static_cast<int64_t>(sources_.size()) / sourcesPerStep)) return;
        const bool wasForwarding = std::exchange(forwarding_, true);
        ForwardValue(changed);
        forwarding_ = wasForwarding;
    }

    void OnSourceCaptured(Source* source) {
        if (paused_ || !enabled_ || std::exchange(capturing_, true)) return;
        ForEachDestination([source](CTarget& target) {
            if (target.object == source || target.object->IsCaptured()) return;
            target.captured = true;
            target.object->BeginCapture();
        });
        capturing_ = false;
    }

    // The destinations' gestures end as soon as that of one source ends, even if other sources are captured.
    void OnSourceReleased(Source* source) {
        if (paused_ || !enabled_ || std::exchange(releasing_, true)) return;
        ForEachDestination([source](CTarget& target) {
            target.captured = false;
            if (target.object != source && target.object->IsCaptured()) target.object->EndCapture();
        });
        releasing_ = false;
    }

    bool IsCapturedByOthers(const Source& source) const {
        const auto isOwn = [&source](const auto& entry) {
            return entry.second.captured && entry.second.object == &source;
        };
        return source.IsCaptured() && std::none_of(destinations_.begin(), destinations_.end(), isOwn);
    }

    void EndOwnGestures() {
        const bool wasReleasing = std::exchange(releasing_, true);
        ForEachDestination([](CTarget& target) {
            if (std::exchange(target.captured, false)) target.object->EndCapture();
        });
        releasing_ = wasReleasing;
    }

    std::map<int, CTarget> destinations_; // the keys are the destinations' places
    bool enabled_ = false;
    bool paused_ = false;
    bool triggerOnModify_ = false;
    // Prevent recursion, since the destinations that the link changes may also be sources.
    bool forwarding_ = false;
    bool capturing_ = false;
    bool releasing_ = false;
    bool isRemovingSources_ = false; // until OnSourcesRemoved is called
    Core::CLife life_;
    Core::CEventProvider enableChanged_;
    Core::CFunctionCommand infoChanged_{[this] { OnInfoChanged(); }}; // for the destinations' descriptions
};

} // namespace Ardel::DataModel

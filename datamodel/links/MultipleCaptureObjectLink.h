// Links with any number of sources and destinations, called multi-links.
#pragma once

#include "datamodel/CaptureObject.h"
#include "datamodel/links/JointRemoval.h"
#include "foundation/core/ChainStep.h"

#include <algorithm>
#include <list>
#include <utility>
#include <vector>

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

    // The values are combined in the order of their places. Sources with the same place keep the order in
    // which they were added.
    void AddSource(Source* source, int place = 0) {
        if (!source) return;
        const auto next = std::find_if(sources_.begin(), sources_.end(),
                                       [place](const CItem& item) { return item.place > place; });
        sources_.emplace(next, *this, source, place);
        if (!triggerOnModify_) UpdateIfActive(source);
    }
    void AddDestination(Destination* destination) {
        if (!destination) return;
        destinations_.push_back({destination});
        destination->GetInfo().GetInfoChangedEvent().AddListener(infoChanged_);
        Update();
    }

    // If the source was added several times, removes only one entry.
    void RemoveSource(const Source* source) {
        const auto isIt = [source](const CItem& item) { return item.source == source; };
        const auto found = std::find_if(sources_.begin(), sources_.end(), isIt);
        if (found == sources_.end()) return;
        sources_.erase(found);
        // OnSourcesRemoved is called only once for all sources that are removed together.
        if (std::exchange(isRemovingSources_, true)) return;
        CJointRemoval::CallAfterwards(life_, [this] { OnSourcesRemoved(); });
    }
    void RemoveDestination(const Destination* destination) {
        const auto isIt = [destination](const CTarget& target) { return target.object == destination; };
        const auto found = std::find_if(destinations_.begin(), destinations_.end(), isIt);
        if (found == destinations_.end()) return;
        const CTarget target = *found;
        destinations_.erase(found);
        StopWatching(*target.object);
        // If the object is also a source, `releasing_` keeps the end of its gesture from ending those of the
        // other destinations.
        const bool wasReleasing = std::exchange(releasing_, true);
        if (target.captured) target.object->EndCapture();
        releasing_ = wasReleasing;
    }

    bool IsEnabled() const override { return enabled_; }
    Core::IEventProvider& GetEnableChangedEvent() override { return enableChanged_; }
    void SetEnabled(bool enabled) override {
        if (enabled == enabled_) return;
        enabled_ = enabled;
        if (!enabled) {
            EndOwnGestures();
        } else {
            const auto isCaptured = [](const CItem& item) { return item.source->IsCaptured(); };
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
        EndOwnGestures();
        for (const CTarget& target : std::exchange(destinations_, {}))
            StopWatching(*target.object);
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

    struct CItem {
        CItem(TMultipleCaptureObjectLink& link, Source* s, int p)
            : source(s), place(p), valueChanged([&link, s] { link.UpdateIfActive(s); }),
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
        const int place;
        Core::CFunctionCommand valueChanged;
        Core::CFunctionCommand captured;
        Core::CFunctionCommand released;
        Core::CFunctionCommand infoChanged;
    };
    struct CTarget {
        Destination* object;
        bool captured = false; // the link has begun a gesture on this destination
    };

    bool KeepsRestoredValue(const CTarget& target) const {
        return triggerOnModify_ && target.object->IsRestoring();
    }

    std::list<CItem> sources_;
    std::vector<CTarget> destinations_;

private:
    void OnSourcesRemoved() {
        isRemovingSources_ = false;
        Update();
        // The link won't notice when the gesture of a removed source ends. So it releases its destinations
        // now, unless somebody else has captured another source.
        const auto isHeld = [this](const CItem& item) { return IsCapturedByOthers(*item.source); };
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
        for (CTarget& target : destinations_) {
            if (target.object == source || target.object->IsCaptured()) continue;
            target.captured = true;
            target.object->BeginCapture();
        }
        capturing_ = false;
    }

    // The destinations' gestures end as soon as that of one source ends, even if other sources are captured.
    void OnSourceReleased(Source* source) {
        if (paused_ || !enabled_ || std::exchange(releasing_, true)) return;
        for (CTarget& target : destinations_) {
            target.captured = false;
            if (target.object != source && target.object->IsCaptured()) target.object->EndCapture();
        }
        releasing_ = false;
    }

    bool IsCapturedByOthers(const Source& source) const {
        const auto isOwn = [&source](const CTarget& target) {
            return target.captured && target.object == &source;
        };
        return source.IsCaptured() && std::none_of(destinations_.begin(), destinations_.end(), isOwn);
    }

    void StopWatching(Destination& destination) {
        Core::IEventProvider& changed = destination.GetInfo().GetInfoChangedEvent();
        changed.RemoveListener(&infoChanged_);
        // The object may have been added several times, and RemoveListener has removed every entry.
        for (const CTarget& target : destinations_)
            if (target.object == &destination) changed.AddListener(infoChanged_);
    }

    void EndOwnGestures() {
        const bool wasReleasing = std::exchange(releasing_, true);
        for (CTarget& target : destinations_)
            if (std::exchange(target.captured, false)) target.object->EndCapture();
        releasing_ = wasReleasing;
    }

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

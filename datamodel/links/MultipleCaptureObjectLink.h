// Links with any number of sources and destinations of one kind.
#pragma once

#include "datamodel/CaptureObject.h"
#include "foundation/core/ChainStep.h"

#include <algorithm>
#include <list>
#include <utility>
#include <vector>

namespace Ardel::DataModel {

// Makes one value of all sources and writes it to all destinations. An object may be both: a
// group is kept in step that way. A link that triggers on modify does so only when a source
// changes; any other one also when something is added, enabled, resumed or set up.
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

    void AddSource(Source* source) {
        if (!source) return;
        sources_.emplace_back(*this, source);
        if (!triggerOnModify_) UpdateIfActive(source);
    }
    void AddDestination(Destination* destination) {
        if (!destination) return;
        destinations_.push_back({destination});
        destination->GetInfo().GetInfoChangedEvent().AddListener(infoChanged_);
        Update();
    }

    // One entry of each; the others are not written for that. The end of a removed source's
    // gesture would not be heard any more.
    void RemoveSource(const Source* source) {
        const auto isIt = [source](const CItem& item) { return item.source == source; };
        const auto found = std::find_if(sources_.begin(), sources_.end(), isIt);
        if (found == sources_.end()) return;
        sources_.erase(found);
        const auto isHeld = [this](const CItem& item) { return IsHeldByOthers(*item.source); };
        if (std::none_of(sources_.begin(), sources_.end(), isHeld)) EndOwnGestures();
    }
    void RemoveDestination(const Destination* destination) {
        const auto isIt = [destination](const CTarget& target) { return target.object == destination; };
        const auto found = std::find_if(destinations_.begin(), destinations_.end(), isIt);
        if (found == destinations_.end()) return;
        const CTarget target = *found;
        destinations_.erase(found);
        StopWatching(*target.object);
        const bool outer = std::exchange(releasing_, true); // it may be a source still
        if (target.captured) target.object->EndCapture();
        releasing_ = outer;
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
    // Writes the destinations. The source whose change is the reason is null when all of
    // them count alike.
    virtual void ForwardValue(Source* changed) = 0;
    // The description of an end.
    virtual void OnInfoChanged() {}

    void Update() {
        if (!triggerOnModify_) UpdateIfActive(nullptr);
    }
    // Runs whether the link is paused or not.
    void OnSettingChanged() {
        if (enabled_ && !triggerOnModify_) Forward(nullptr);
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
    struct CTarget {
        Destination* object;
        bool captured = false; // by the link
    };

    bool IsKept(const CTarget& target) const { return triggerOnModify_ && target.object->IsRestoring(); }

    std::list<CItem> sources_;
    std::vector<CTarget> destinations_;

private:
    void UpdateIfActive(Source* changed) {
        if (enabled_ && !paused_ && !forwarding_) Forward(changed);
    }

    void Forward(Source* changed) {
        constexpr int sourcesPerStep = 10;
        Core::CChainStep step;
        if (!step || !step.Weigh(static_cast<int64_t>(sources_.size()) / sourcesPerStep)) return;
        const bool outer = std::exchange(forwarding_, true);
        ForwardValue(changed);
        forwarding_ = outer;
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

    // The first source to be released ends the gestures of all.
    void OnSourceReleased(Source* source) {
        if (paused_ || !enabled_ || std::exchange(releasing_, true)) return;
        for (CTarget& target : destinations_) {
            target.captured = false;
            if (target.object != source && target.object->IsCaptured()) target.object->EndCapture();
        }
        releasing_ = false;
    }

    bool IsHeldByOthers(const Source& source) const {
        const auto isOwn = [&source](const CTarget& target) {
            return target.captured && target.object == &source;
        };
        return source.IsCaptured() && std::none_of(destinations_.begin(), destinations_.end(), isOwn);
    }

    // It may be a destination twice.
    void StopWatching(Destination& destination) {
        Core::IEventProvider& changed = destination.GetInfo().GetInfoChangedEvent();
        changed.RemoveListener(&infoChanged_);
        for (const CTarget& target : destinations_)
            if (target.object == &destination) changed.AddListener(infoChanged_);
    }

    void EndOwnGestures() {
        const bool outer = std::exchange(releasing_, true);
        for (CTarget& target : destinations_)
            if (std::exchange(target.captured, false)) target.object->EndCapture();
        releasing_ = outer;
    }

    bool enabled_ = false;
    bool paused_ = false;
    bool triggerOnModify_ = false;
    // Set while the link writes or captures, since its destinations may be sources as well.
    bool forwarding_ = false;
    bool capturing_ = false;
    bool releasing_ = false;
    Core::CEventProvider enableChanged_;
    Core::CFunctionCommand infoChanged_{[this] { OnInfoChanged(); }}; // of a destination
};

} // namespace Ardel::DataModel

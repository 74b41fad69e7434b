#include "SkinEngine/ui/SkinUI.h"

#include "gui/ResourcesManager.h"

#include <algorithm>

namespace Ardel::AppEngine {

void CGUISkinData::AddCapture(Core::IConstCapture& capture) {
    captures_.push_back(&capture);
    capture.GetBeginCaptureEvent().AddListener(beginCommand_);
    capture.GetEndCaptureEvent().AddListener(endCommand_);
}

void CGUISkinData::RemoveCapture(Core::IConstCapture& capture) {
    captures_.erase(std::remove(captures_.begin(), captures_.end(), &capture), captures_.end());
    capture.GetBeginCaptureEvent().RemoveListener(&beginCommand_);
    capture.GetEndCaptureEvent().RemoveListener(&endCommand_);
    if (capture.IsCaptured()) EndCapture(); // endCommand_ will no longer be executed for it
}

void CGUISkinData::AddItemMessages(const CoreUtilities::CMemMessageLog& log) {
    for (const auto& entry : log.GetEntries())
        if (knownItemMessages_.insert(entry.text.GetString()).second)
            itemMessages_.Log(entry.type, entry.text.GetString(), 0);
    itemMessagesAdded_.Notify();
}

bool CGUISkinData::CheckItemMessages() {
    CoreUtilities::CMemMessageLog missing;
    model_.GetObjects().ReportPostponed(missing);
    if (missing.GetCount() > 0) AddItemMessages(missing);
    RemoveOutdatedItemMessages();
    return itemMessages_.GetCount(Core::MessageError) > 0;
}

// Removes messages about missing objects that exist by now. For example, the application's own actions and
// widgets report a missing object immediately, even if a later collection item adds it.
void CGUISkinData::RemoveOutdatedItemMessages() {
    const auto messages = std::exchange(itemMessages_, {});
    for (const auto& entry : messages.GetEntries()) {
        const char* const text = entry.text.GetString();
        const auto missingId = FindIdOfMissingObject(text);
        const bool isOutdated = missingId && model_.GetObjects().FindObject(missingId->c_str());
        if (isOutdated)
            knownItemMessages_.erase(text); // so that it can be reported if the object is missing again later
        else
            itemMessages_.Log(entry.type, text, entry.level);
    }
}

void CGUISkinData::BeginCapture() {
    if (++captureCount_ == 1) begin_.Notify();
}

void CGUISkinData::EndCapture() {
    if (captureCount_ > 0 && --captureCount_ == 0) end_.Notify();
}

// The widgets are disconnected before DisconnectAll, which may destroy objects that they use.
void CGUISkinData::Disconnect() {
    model_.SetEnabled(false);
    for (const auto& cell : layoutCells_) // otherwise, Detach could update the layout for each removed cell
        cell->SetAutoLayout(false);
    for (const auto& cell : layoutCells_)
        cell->Detach();
    constexpr bool ownedByParent = false;
    for (const auto& widget : lightWidgets_)
        widget->SetParent(nullptr, ownedByParent);
    for (Layout::ITableLayoutRow* const row : std::exchange(tableRows_, {}))
        row->Remove();
    for (const auto& disconnect : std::exchange(connections_, {}))
        disconnect();
    model_.DisconnectAll();
}

void CGUISkinData::Clear() {
    // Reset first: otherwise RemoveCapture would notify the end event if an edit was still in progress.
    captureCount_ = 0;
    while (!captures_.empty())
        RemoveCapture(*captures_.back());
    Disconnect();
    model_.Clear();
    itemMessages_.Clear();
    knownItemMessages_.clear();
    layoutCells_.clear();
    windows_.clear();
    lightWidgets_.clear();
    for (const Core::CCharString& path : std::exchange(fontFiles_, {}))
        GUI::RemovePrivateFont(path.GetString());
}

} // namespace Ardel::AppEngine

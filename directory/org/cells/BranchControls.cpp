#include "directory/org/cells/BranchControls.h"

#include "api/rows/cards/ContactLines.h"
#include "app/view/actions/TimedDelayActionContainer.h"
#include "core/system/HtmlClipboard.h"
#include "core/text/ParseUnsigned.h"

namespace {

constexpr UINT kPressedMilliseconds = 300;

} // namespace

bool BranchControls::HandleLink(TimedDelayActionContainer& actions, std::wstring_view link) {
    if (const std::uint32_t branch = NumberOfLink(link, CardLink::kWorkTime))
        ToggleWeek(branch);
    else if (link.starts_with(CardLink::kCopyContact))
        CopyContact(actions, link.substr(CardLink::kCopyContact.size()));
    else
        return false;

    m_update();
    return true;
}

void BranchControls::ToggleWeek(std::uint32_t branch) {
    if (!m_unfolded.erase(branch))
        m_unfolded.insert(branch);
}

void BranchControls::CopyContact(TimedDelayActionContainer& actions, std::wstring_view contact) {
    CopyHtmlToClipboard({}, contact);

    PressedCopyImageId() = std::wstring(kCopyImageIdPrefix).append(contact);
    m_release = std::make_shared<TimedDelayActionInfo>();
    m_release->target = this;
    actions.Schedule(m_release, kPressedMilliseconds);
}

void BranchControls::ReleaseCopyButton() {
    if (std::exchange(m_release, nullptr))
        PressedCopyImageId().clear();
}

void BranchControls::Run(int) {
    ReleaseCopyButton();
    m_update();
}

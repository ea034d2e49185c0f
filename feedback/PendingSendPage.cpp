// Until the pages that send are there, sending is cancelled at once.

#include "feedback/dialogs/IFeedbackMainDlg.h"

namespace Feedback {

std::shared_ptr<IFeedbackSendPage> CreateSendPage(std::function<void(DialogEndState)> onEnd,
                                                  std::weak_ptr<IFeedbackMainDlg>) {
    class Page final : public IFeedbackSendPage {
    public:
        explicit Page(std::function<void(DialogEndState)> end) : m_onEnd(std::move(end)) {}
        void OnHostClosing() override { m_onEnd(DialogEndState::Cancelled); }
        HWND GetWindow() const override { return nullptr; }
        void Create(HWND) override {}
        void SetXmlData(std::wstring) override {}

    private:
        std::function<void(DialogEndState)> m_onEnd;
    };
    return std::make_shared<Page>(std::move(onEnd));
}

} // namespace Feedback

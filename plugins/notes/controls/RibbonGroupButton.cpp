#include "plugins/notes/controls/RibbonGroupButton.h"

#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"

using namespace VeskCore;

namespace LumoNotes {
namespace {

class RibbonGroupButton final : public Object<IControlAppearance, ICommandAction> {
public:
    RibbonGroupButton(std::wstring tag, std::wstring caption, std::wstring description, ComPtr<IRaster> icon,
                      std::function<void()> command)
        : m_tag(std::move(tag)), m_caption(std::move(caption)),
          m_description(description.empty() ? m_caption : std::move(description)), m_icon(std::move(icon)),
          m_command(std::move(command)) {}

    HRESULT get_Tag(BSTR* tag) override {
        return ApiResult(tag, [&] { return m_tag; });
    }
    HRESULT get_Caption(BSTR* caption) override {
        return ApiResult(caption, [&] { return m_caption; });
    }
    HRESULT get_Description(BSTR* description) override {
        return ApiResult(description, [&] { return m_description; });
    }
    HRESULT get_Icon(IUnknown** icon) override {
        return ApiResult(icon, [&] {
            if (!m_icon)
                RefuseCall(E_FAIL);
            return m_icon;
        });
    }

    HRESULT OnCommand() override {
        // The command may bring down the program's last reference to this button.
        if (const auto command = m_command)
            ApiCall(command);
        return S_OK;
    }

private:
    std::wstring m_tag;
    std::wstring m_caption;
    std::wstring m_description;
    ComPtr<IRaster> m_icon;
    std::function<void()> m_command;
};

} // namespace

ComPtr<ICommandAction> CreateRibbonGroupButton(std::wstring tag, std::wstring caption, std::wstring description,
                                               ComPtr<IRaster> icon, std::function<void()> command) {
    return MakeObject<RibbonGroupButton>(std::move(tag), std::move(caption), std::move(description), std::move(icon),
                                         std::move(command));
}

} // namespace LumoNotes

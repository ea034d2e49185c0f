#include "directory/own/CellCustomizers.h"

#include "api/idl/Database.h"
#include "api/idl/DirectoryHidden.h"
#include "api/util/ApiCall.h"
#include "api/util/rasters/RasterSets.h"
#include "directory/own/OwnDirectory.h"

using namespace VeskCore;
using Controller = IStdDirectoryCellCustomController;
using Twin = IStdDirectoryCellCustomControllerPriv;

namespace {

/// A plug-in may give a text of one U+0000 for an empty one, which would cut the card short.
std::wstring_view UpToZero(const Bstr& text) {
    return text.View().substr(0, text.View().find(L'\0'));
}

} // namespace

/// The card as its controllers see it. They may keep it longer than the card lives.
class CellCustomizers::CellInfo final : public Object<IStdDirectoryCellInfo> {
public:
    CellInfo(RecordSource record, std::function<void()> update)
        : m_record(std::move(record)), m_update(std::move(update)) {}

    HRESULT get_Record(IDataRow** record) override {
        return ApiResult(record, [&] {
            if (!m_record)
                RefuseCall(E_FAIL);
            return m_record();
        });
    }

    HRESULT Update() override { return m_shown ? ApiCall(m_update) : S_FALSE; }

    /// Null when it cannot be read.
    ComPtr<IDataRow> FindRecord() {
        ComPtr<IDataRow> record;
        get_Record(record.Receive());
        return record;
    }

    /// False when it was so already.
    bool SetShown(bool shown) { return std::exchange(m_shown, shown) != shown; }
    void ForgetCard() { m_record = nullptr; }

private:
    RecordSource m_record;
    std::function<void()> m_update;
    bool m_shown = false;
};

CellCustomizers::CellCustomizers(const OwnDirectory& directory, RecordSource record, std::function<void()> update)
    : m_info(MakeObject<CellInfo>(std::move(record), std::move(update))) {
    for (const auto& maker : directory.GetControllers<IStdDirectoryCustomController>()) {
        ComPtr<Controller> controller;
        if (SUCCEEDED(maker->MakeCellController(m_info.Get(), controller.Receive())) && controller)
            m_controllers.push_back(std::move(controller));
    }
}

CellCustomizers::~CellCustomizers() {
    OnDetachFromView();
    m_info->ForgetCard();
}

void CellCustomizers::OnAttachToView() {
    if (!m_info->SetShown(true))
        return;
    for (const auto& controller : m_controllers)
        controller->OnAttachToView(m_info.Get());
}

void CellCustomizers::OnDetachFromView() {
    if (!m_info->SetShown(false))
        return;
    for (const auto& controller : m_controllers)
        controller->OnDetachFromView(m_info.Get());
}

std::wstring CellCustomizers::MakeContent(ContentType type) const {
    std::wstring content;
    const auto record = m_controllers.empty() ? nullptr : m_info->FindRecord();
    for (const auto& controller : m_controllers) {
        Bstr part;
        if (controller->MakeAdditionalContent(type, m_info.Get(), record.Get(), part.Receive()) == S_OK)
            content += UpToZero(part);
    }
    return content;
}

std::wstring CellCustomizers::MakeTitleContent(ContentType type) const {
    std::wstring content;
    const auto record = m_controllers.empty() ? nullptr : m_info->FindRecord();
    for (const auto& controller : m_controllers) {
        const auto twin = controller.As<Twin>();
        Bstr part;
        if (twin && twin->MakeAdditionalContentPriv(type, m_info.Get(), record.Get(), part.Receive()) == S_OK)
            content += UpToZero(part);
    }
    return content;
}

ComPtr<IRasterSet> CellCustomizers::JoinImages(ContentType type, ComPtr<IRasterSet> own) const {
    if (m_controllers.empty())
        return own;

    const auto group = MakeObject<VeskUtil::RasterSetGroup>();
    group->Add(std::move(own));
    for (const auto& controller : m_controllers) {
        ComPtr<IRasterSet> images;
        if (SUCCEEDED(controller->GetImages(type, m_info.Get(), images.Receive())))
            group->Add(std::move(images));
    }
    return group;
}

template <class Event, class... Arguments>
bool CellCustomizers::Offer(Event event, Arguments... arguments) const {
    // A controller may start a search, after which this object is gone.
    const auto info = m_info;
    for (const auto& controller : std::vector(m_controllers)) {
        VARIANT_BOOL done = VARIANT_FALSE;
        if ((controller.Get()->*event)(info.Get(), arguments..., &done) == S_OK && done)
            return true;
    }
    return false;
}

bool CellCustomizers::OnSetCursor(BSTR elementId) const {
    return Offer(&Controller::OnSetCursor, elementId);
}

bool CellCustomizers::OnLink(BSTR link) const {
    return Offer(&Controller::OnLink, link);
}

bool CellCustomizers::OnClick(BSTR elementId) const {
    return Offer(&Controller::OnClick, elementId);
}

bool CellCustomizers::HitTest(BSTR elementId, IHitTestFill* tip) const {
    return Offer(&Controller::HitTest, elementId, tip);
}

void CellCustomizers::FillContextMenu(BSTR elementId, IMenu* menu) const {
    for (const auto& controller : m_controllers)
        controller->FillContextMenu(m_info.Get(), elementId, menu);
}

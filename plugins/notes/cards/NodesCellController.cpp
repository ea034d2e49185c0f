#include "plugins/notes/cards/NodesCellController.h"

#include "api/idl/Database.h"
#include "api/idl/DirectoryHidden.h"
#include "api/idl/Rasters.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"

using namespace VeskCore;

namespace LumoNotes {
namespace {

/// The clipboard has no pictures.
bool HasTitleIcons(CellAdditionalContentType type) {
    return type == CellAdditionalContentTypeViewHTML || type == CellAdditionalContentTypePrintHTML ||
           type == CellAdditionalContentTypePinInfoCardHTML;
}

class NodesCellController final
    : public Object<IStdDirectoryCellCustomController, IStdDirectoryCellCustomControllerPriv> {
public:
    explicit NodesCellController(std::weak_ptr<INodeDisplayer> core) : m_core(std::move(core)) {}

    HRESULT OnAttachToView(IStdDirectoryCellInfo* card) override {
        return PassRow(card, &INodeDisplayer::ShowOrgInBlocks);
    }
    HRESULT OnDetachFromView(IStdDirectoryCellInfo* card) override {
        return PassRow(card, &INodeDisplayer::HideOrgFromBlocks);
    }

    HRESULT GetImages(CellAdditionalContentType, IStdDirectoryCellInfo*, IRasterSet** images) override {
        return ApiResult(images, [&] { return std::shared_ptr(m_core)->GetCardImages(); });
    }

    HRESULT MakeAdditionalContent(CellAdditionalContentType type, IStdDirectoryCellInfo* card, IDataRow* record,
                                  BSTR* content) override {
        return MakeContent(card, record, content,
                           [&](INodeDisplayer& core, int row) { return core.GetNoteHtml(row, type); });
    }

    HRESULT MakeAdditionalContentPriv(CellAdditionalContentType type, IStdDirectoryCellInfo* card, IDataRow* record,
                                      BSTR* content) override {
        if (content && card && record && !HasTitleIcons(type))
            return E_FAIL;
        return MakeContent(card, record, content,
                           [](INodeDisplayer& core, int row) { return core.GetCategoryIconsHtml(row); });
    }

    HRESULT OnLink(IStdDirectoryCellInfo*, BSTR link, VARIANT_BOOL* done) override {
        return ApiCall(done, [&] {
            if (!std::shared_ptr(m_core)->SearchByCategory(std::wstring(BstrView(link))))
                return E_FAIL;
            *done = VARIANT_TRUE;
            return S_OK;
        });
    }

    HRESULT FillContextMenu(IStdDirectoryCellInfo* card, BSTR, IMenu* menu) override {
        return ApiCall([&] { std::shared_ptr(m_core)->FillCardMenu(menu, card); });
    }

    HRESULT OnSetCursor(IStdDirectoryCellInfo*, BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
    HRESULT OnClick(IStdDirectoryCellInfo*, BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
    HRESULT HitTest(IStdDirectoryCellInfo*, BSTR, IHitTestFill*, VARIANT_BOOL*) override { return E_NOTIMPL; }

private:
    HRESULT PassRow(IStdDirectoryCellInfo* card,
                    void (INodeDisplayer::*take)(IDataRow*, IStdDirectoryCellInfo*)) const {
        return ApiCall([&] {
            const auto core = std::shared_ptr(m_core);
            if (const auto row = Ask(card, &IStdDirectoryCellInfo::get_Record))
                (*core.*take)(row.Get(), card);
        });
    }

    /// Nothing for a card of another table than that of the organisations.
    template <class Make>
    HRESULT MakeContent(IStdDirectoryCellInfo* card, IDataRow* record, BSTR* content, Make make) const {
        return ApiResult(content, [&] {
            RequireArgument(card && record);
            if (Ask(record, &IDataRow::get_Type) != L"vesk_org")
                return std::wstring();
            return make(*std::shared_ptr(m_core), Ask(record, &IDataRow::get_Index));
        });
    }

    std::weak_ptr<INodeDisplayer> m_core;
};

} // namespace

ComPtr<IStdDirectoryCellCustomController> MakeNodesCellController(std::weak_ptr<INodeDisplayer> core) {
    return MakeObject<NodesCellController>(std::move(core));
}

} // namespace LumoNotes

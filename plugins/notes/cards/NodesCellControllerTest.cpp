#include "plugins/notes/cards/NodesCellController.h"

#include "api/idl/Database.h"
#include "api/idl/DirectoryHidden.h"
#include "api/idl/Rasters.h"
#include "plugins/notes/cards/MenuButton.h"

#include <gmock/gmock.h>

using namespace VeskCore;
using namespace LumoNotes;

namespace {

/// Row 7 of a table, and its card.
class Card final : public Object<IDataRow, IStdDirectoryCellInfo> {
public:
    explicit Card(std::wstring table) : m_table(std::move(table)) {}

    HRESULT get_Type(BSTR* type) override {
        return ApiResult(type, [&] { return m_table; });
    }
    HRESULT get_Index(LONG* index) override { return *index = 7, S_OK; }
    HRESULT get_Value(BSTR, VARIANT*) override { return E_NOTIMPL; }
    HRESULT get_Record(IDataRow** record) override {
        return ApiResult(record, [&] { return this; });
    }
    HRESULT Update() override { return S_OK; }

private:
    std::wstring m_table;
};

class Core final : public INodeDisplayer, public IOnButtonClick {
public:
    void FillCardMenu(IMenu*, IStdDirectoryCellInfo*) override {}
    ComPtr<IRasterSet> GetCardImages() const override { return {}; }
    std::wstring GetNoteHtml(int row, CellAdditionalContentType) const override {
        return L"note " + std::to_wstring(row);
    }
    std::wstring GetCategoryIconsHtml(int row) const override { return L"icons " + std::to_wstring(row); }
    bool SearchByCategory(const std::wstring& tag) override { return tag == L"MYUNIQUETAG3"; }
    void ShowOrgInBlocks(IDataRow*, IStdDirectoryCellInfo*) override { ++shown; }
    void HideOrgFromBlocks(IDataRow*, IStdDirectoryCellInfo*) override { --shown; }
    void OnButtonClick(const std::wstring&) override {}

    int shown = 0;
};

class NodesCellControllerTest : public testing::Test {
protected:
    std::wstring TitleContent(CellAdditionalContentType type, const ComPtr<Card>& card) {
        Bstr content;
        const HRESULT result = controller.As<IStdDirectoryCellCustomControllerPriv>()->MakeAdditionalContentPriv(
            type, card.Get(), card.Get(), content.Receive());
        return result == S_OK ? std::wstring(content.View()) : L"refused";
    }

    std::shared_ptr<Core> core = std::make_shared<Core>();
    ComPtr<IStdDirectoryCellCustomController> controller = MakeNodesCellController(core);
    ComPtr<Card> organisation = MakeObject<Card>(L"vesk_org");
    ComPtr<Card> street = MakeObject<Card>(L"vesk_street");
};

TEST_F(NodesCellControllerTest, OnlyOrganisationsGetNotesAndOnlyPicturesWhereTheyCanBeShown) {
    const auto note = [&](const ComPtr<Card>& card) {
        return Ask(controller, &IStdDirectoryCellCustomController::MakeAdditionalContent,
                   CellAdditionalContentTypeClipboardRawText, card.Get(), card.Get());
    };
    EXPECT_EQ(note(organisation), L"note 7");
    EXPECT_EQ(note(street), L"");

    EXPECT_EQ(TitleContent(CellAdditionalContentTypeViewHTML, organisation), L"icons 7");
    EXPECT_EQ(TitleContent(CellAdditionalContentTypePinInfoCardHTML, organisation), L"icons 7");
    EXPECT_EQ(TitleContent(CellAdditionalContentTypeClipboardHTML, organisation), L"refused");
    EXPECT_EQ(TitleContent(CellAdditionalContentTypeViewHTML, street), L"");
}

TEST_F(NodesCellControllerTest, OnlyTheLinkOfACategoryIsTaken) {
    for (const auto& [link, result, taken] :
         {std::tuple{L"MYUNIQUETAG3", S_OK, VARIANT_TRUE}, {L"vesk_oh:1", E_FAIL, VARIANT_FALSE}}) {
        VARIANT_BOOL done = VARIANT_FALSE;
        EXPECT_EQ(controller->OnLink(organisation.Get(), Bstr(link).Get(), &done), result);
        EXPECT_EQ(done, taken);
    }
}

TEST_F(NodesCellControllerTest, WhatTheProgramKeepsFailsAfterTheCoreHasGone) {
    const auto command = MakeObject<MenuButton>(nullptr, Appearance{.tag = L"addNode"}, core);
    EXPECT_EQ(controller->OnAttachToView(organisation.Get()), S_OK);
    EXPECT_EQ(core->shown, 1);
    EXPECT_EQ(command->OnCommand(), S_OK);
    core = nullptr;

    Bstr text;
    VARIANT_BOOL done;
    ComPtr<IRasterSet> images;
    EXPECT_EQ(controller->OnDetachFromView(organisation.Get()), E_FAIL);
    EXPECT_EQ(controller->GetImages(CellAdditionalContentTypeViewHTML, organisation.Get(), images.Receive()), E_FAIL);
    EXPECT_EQ(controller->MakeAdditionalContent(CellAdditionalContentTypeViewHTML, organisation.Get(),
                                                organisation.Get(), text.Receive()),
              E_FAIL);
    EXPECT_EQ(controller->OnLink(organisation.Get(), Bstr(L"MYUNIQUETAG3").Get(), &done), E_FAIL);
    EXPECT_EQ(controller->FillContextMenu(organisation.Get(), nullptr, nullptr), E_FAIL);
    EXPECT_EQ(TitleContent(CellAdditionalContentTypeViewHTML, organisation), L"refused");
    EXPECT_EQ(command->OnCommand(), E_FAIL);
}

} // namespace

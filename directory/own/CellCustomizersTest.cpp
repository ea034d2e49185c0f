#include "directory/own/CellCustomizers.h"

#include "api/idl/Database.h"
#include "api/idl/DirectoryHidden.h"
#include "api/util/rasters/RasterSets.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/text/Conversion.h"
#include "directory/cells/TemplateCell.h"
#include "directory/own/OwnDirectory.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

using namespace VeskCore;

namespace {

class CustomizedDirectory final : public OwnDirectory {
public:
    explicit CustomizedDirectory(BaseViewThreadContext& context) : OwnDirectory(context, {L"tag", L"code"}) {}

    ComPtr<IDirectorySearchCursor> Search(const ComPtr<ICriteriaSet>&) override { return nullptr; }

private:
    bool IsController(const ComPtr<IUnknown>&) const override { return true; }
};

/// Adds its name to each card, takes the link of that name, and answers everything with the result that it was given.
class Controller final : public Object<IStdDirectoryCustomController, IStdDirectoryCellCustomController,
                                       IStdDirectoryCellCustomControllerPriv> {
public:
    using Info = IStdDirectoryCellInfo;

    Controller(std::wstring name, HRESULT result) : m_name(std::move(name)), m_result(result) {}

    HRESULT MakeCellController(Info*, IStdDirectoryCellCustomController** controller) override {
        return ApiResult(controller, [&] { return this; });
    }
    HRESULT OnAttachToView(Info* cell) override { return info = cell, ++attachments, m_result; }
    HRESULT OnDetachFromView(Info*) override { return --attachments, m_result; }
    HRESULT MakeAdditionalContent(CellAdditionalContentType, Info*, IDataRow*, BSTR* html) override {
        return *html = Bstr(m_name).Detach(), m_result;
    }
    HRESULT MakeAdditionalContentPriv(CellAdditionalContentType, Info*, IDataRow*, BSTR* html) override {
        return *html = Bstr(m_name + L'!').Detach(), m_result;
    }
    HRESULT OnLink(Info*, BSTR link, VARIANT_BOOL* done) override {
        return ++links, *done = ToVariantBool(BstrView(link) == m_name), m_result;
    }
    HRESULT GetImages(CellAdditionalContentType, Info*, IRasterSet**) override { return E_NOTIMPL; }
    HRESULT OnSetCursor(Info*, BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
    HRESULT OnClick(Info*, BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
    HRESULT FillContextMenu(Info*, BSTR, IMenu*) override { return E_NOTIMPL; }
    HRESULT HitTest(Info*, BSTR, IHitTestFill*, VARIANT_BOOL*) override { return E_NOTIMPL; }

    ComPtr<Info> info;
    int attachments = 0;
    int links = 0;

private:
    std::wstring m_name;
    HRESULT m_result;
};

class CellCustomizersTest : public testing::Test {
protected:
    CellCustomizersTest() {
        for (const auto& controller : {first, failing, last})
            directory->RegisterController(controller.As<IUnknown>().Get());
        cell.emplace(
            *directory.Get(), [] { return ComPtr<IDataRow>(); }, [this] { ++updates; });
    }

    BaseViewThreadContext context{AnsiToWide(Testing::SampleTownPath().string())};
    ComPtr<CustomizedDirectory> directory = MakeObject<CustomizedDirectory>(context);
    ComPtr<Controller> first = MakeObject<Controller>(L"a", S_OK);
    ComPtr<Controller> failing = MakeObject<Controller>(L"b", E_FAIL);
    ComPtr<Controller> last = MakeObject<Controller>(L"c", S_OK);
    std::optional<CellCustomizers> cell;
    int updates = 0;
};

TEST_F(CellCustomizersTest, ControllersTakeTurnsAndFailuresArePassedOver) {
    EXPECT_EQ(cell->MakeContent(CellAdditionalContentTypeViewHTML), L"ac");
    EXPECT_EQ(cell->MakeTitleContent(CellAdditionalContentTypeViewHTML), L"a!c!");

    EXPECT_TRUE(cell->OnLink(Bstr(L"a").Get()));
    EXPECT_EQ(last->links, 0);
    EXPECT_FALSE(cell->OnLink(Bstr(L"b").Get()));
    EXPECT_TRUE(cell->OnLink(Bstr(L"c").Get()));
}

TEST_F(CellCustomizersTest, TheCardKeepsThePicturesOfItsFolder) {
    const auto own = CellTemplate(context.GetCity(), L"MapObj/default.html").GetImages();
    EXPECT_TRUE(VeskUtil::ReadImageMap(cell->JoinImages(CellAdditionalContentTypeViewHTML, own))->Get(L"street.png"));
}

TEST_F(CellCustomizersTest, TheInfoOutlivesItsCard) {
    cell->OnAttachToView();
    EXPECT_EQ(last->info->Update(), S_OK);

    cell.reset();
    ComPtr<IDataRow> record;
    EXPECT_EQ(last->attachments, 0);
    EXPECT_EQ(last->info->Update(), S_FALSE);
    EXPECT_EQ(last->info->get_Record(record.Receive()), E_FAIL);
    EXPECT_EQ(updates, 1);
}

} // namespace

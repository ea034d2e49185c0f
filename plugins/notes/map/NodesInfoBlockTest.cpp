#include "plugins/notes/map/NodesInfoBlock.h"

#include "api/idl/Database.h"
#include "api/idl/MapInfoLayer.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"
#include "plugins/notes/Interfaces.h"

#include <gmock/gmock.h>

using namespace LumoNotes;
using namespace VeskCore;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// Records "+id" and "-id".
class Filler final : public Object<IMapInfoLayerFiller> {
public:
    HRESULT AddByID(LONG id) override { return m_calls.push_back("+" + std::to_string(id)), E_FAIL; }
    HRESULT RemoveByID(LONG id) override { return m_calls.push_back("-" + std::to_string(id)), E_FAIL; }
    HRESULT AddByFeature(IFeature*) override { return E_NOTIMPL; }
    HRESULT RemoveByFeature(IFeature*) override { return E_NOTIMPL; }
    HRESULT RemoveAll() override { return E_NOTIMPL; }

    std::vector<std::string> TakeCalls() { return std::exchange(m_calls, {}); }

private:
    std::vector<std::string> m_calls;
};

class Organisation final : public Object<IDataRow> {
    HRESULT get_Index(LONG* index) override { return *index = 7, S_OK; }
    HRESULT get_Type(BSTR*) override { return E_NOTIMPL; }
    HRESULT get_Value(BSTR, VARIANT*) override { return E_NOTIMPL; }
};

struct Core final : ILayerBlockManager {
    bool IsOrgInBlock(const std::wstring& tag, int row) const override { return tag == L"NodesIcon2" && row == 7; }
};

struct NodesInfoBlock : testing::Test {
    std::shared_ptr<Core> core = std::make_shared<Core>();
    const ComPtr<INodeLayerBlock> block = MakeNodesInfoBlock(L"NodesIcon2", nullptr, nullptr, nullptr, core);
};

} // namespace

TEST_F(NodesInfoBlock, ABuildingIsMarkedOnceUntilItsLastOrganisationGoes) {
    const auto filler = MakeObject<Filler>();
    const auto layerBlock = block.As<IMapInfoLayerBlock>();
    block->AddFeature(30);
    block->AddFeature(5);
    block->AddFeature(30);
    EXPECT_EQ(layerBlock->SetFiller(filler.Get()), S_OK);
    EXPECT_THAT(filler->TakeCalls(), ElementsAre("+5", "+30"));

    block->AddFeature(5);
    block->AddFeature(8);
    block->RemoveFeature(30);
    block->RemoveFeature(99);
    EXPECT_THAT(filler->TakeCalls(), ElementsAre("+8"));
    block->RemoveFeature(30);
    EXPECT_THAT(filler->TakeCalls(), ElementsAre("-30"));

    const auto next = MakeObject<Filler>();
    layerBlock->SetFiller(next.Get());
    EXPECT_THAT(next->TakeCalls(), ElementsAre("+5", "+8")) << "a block that is registered again brings its marks";
}

TEST_F(NodesInfoBlock, TheTabListsWhatTheCoreCountsToItAsLongAsThatLives) {
    const auto filter = block.As<IMapInfoDirOrgFilter>();
    block->SetCaption(L"A & B");
    EXPECT_EQ(Ask(filter, &IMapInfoDirOrgFilter::get_Title), L"Организации категории &quot;A &amp; B&quot;");

    const auto organisation = MakeObject<Organisation>();
    VARIANT_BOOL passes = VARIANT_FALSE;
    EXPECT_EQ(filter->Check(organisation.Get(), VARIANT_FALSE, &passes), S_OK);
    EXPECT_EQ(passes, VARIANT_TRUE);
    EXPECT_EQ(filter->Check(nullptr, VARIANT_FALSE, &passes), E_INVALIDARG);

    core = nullptr;
    EXPECT_EQ(filter->Check(organisation.Get(), VARIANT_FALSE, &passes), E_FAIL);
}

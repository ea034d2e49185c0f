#include "plugins/notes/map/NodesInfoBlock.h"

#include "api/idl/Commands.h"
#include "api/idl/Database.h"
#include "api/idl/MapInfoLayer.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"
#include "plugins/notes/Interfaces.h"
#include "plugins/notes/model/NoteTexts.h"

#include <map>

using namespace VeskCore;

namespace LumoNotes {
namespace {

/// For ApiResult.
template <class Pointer>
const Pointer& FailIfNull(const Pointer& object) {
    if (!object)
        RefuseCall(E_FAIL);
    return object;
}

class NodesInfoLayerBlockGroup final : public Object<IControlAppearance, IControlPlacement> {
public:
    explicit NodesInfoLayerBlockGroup(ComPtr<IRaster> icon) : m_icon(std::move(icon)) {}

    HRESULT get_Tag(BSTR* tag) override {
        return ApiResult(tag, [] { return L"NodesMainBlock"; });
    }
    HRESULT get_Caption(BSTR* caption) override {
        return ApiResult(caption, [] { return L"Заметки"; });
    }
    HRESULT get_Description(BSTR* description) override {
        return ApiResult(description, [] { return L"Заметки организаций"; });
    }
    HRESULT get_Icon(IUnknown** icon) override {
        return ApiResult(icon, [&] { return FailIfNull(m_icon); });
    }
    HRESULT get_PlacementCode(BSTR* code) override {
        return ApiResult(code, [] { return L"BlockPlacement"; });
    }

private:
    const ComPtr<IRaster> m_icon;
};

class NodesInfoBlock final
    : public Object<IControlAppearance, IControlPlacement, IMapInfoLayerBlock, IMapInfoLayerBlockProp, INodeLayerBlock,
                    IMapInfoDirOrgFilter, IChildControl> {
public:
    NodesInfoBlock(std::wstring tag, ComPtr<IRasterSet> images, ComPtr<IMapInfoController> controller,
                   ComPtr<IUnknown> group, std::weak_ptr<ILayerBlockManager> core)
        : m_tag(std::move(tag)), m_images(std::move(images)), m_controller(std::move(controller)),
          m_group(std::move(group)), m_core(std::move(core)) {}

    // For the legend

    HRESULT get_Tag(BSTR* tag) override {
        return ApiResult(tag, [&] { return m_tag; });
    }
    HRESULT get_Caption(BSTR* caption) override {
        return ApiResult(caption, [&] { return m_caption; });
    }
    HRESULT get_Description(BSTR* description) override {
        return ApiResult(description, [] { return L""; });
    }
    HRESULT get_Icon(IUnknown** icon) override {
        return ApiResult(icon, [&] { return FailIfNull(Ask(m_images, &IRasterSet::get_Raster, m_tag)); });
    }
    HRESULT get_PlacementCode(BSTR* code) override {
        return ApiResult(code, [] { return L"1111SampleInfoBlocks:0130"; });
    }
    HRESULT get_ParentControl(IUnknown** parent) override {
        return ApiResult(parent, [&] { return FailIfNull(m_group); });
    }

    // For the layer

    HRESULT SetFiller(IMapInfoLayerFiller* filler) override {
        return ApiCall([&] {
            RequireArgument(filler);
            m_filler = filler;
            for (const auto& [building, count] : m_buildings)
                m_filler->AddByID(building);
        });
    }
    HRESULT get_MapInfoController(IMapInfoController** controller) override {
        return ApiResult(controller, [&] { return FailIfNull(m_controller); });
    }
    HRESULT get_VisibleState(VARIANT_BOOL* visible) override {
        return ApiResult(visible, [&] { return m_visible; });
    }
    HRESULT put_VisibleState(VARIANT_BOOL visible) override {
        m_visible = visible != VARIANT_FALSE;
        return S_OK;
    }
    HRESULT CheckVisible(LONG, DeviceType, VARIANT_BOOL* visible) override {
        return ApiResult(visible, [] { return true; });
    }

    // For the callout's tab

    HRESULT Check(IDataRow* organisation, VARIANT_BOOL, VARIANT_BOOL* passes) override {
        return ApiResult(passes, [&] {
            RequireArgument(organisation);
            return std::shared_ptr(m_core)->IsOrgInBlock(m_tag, Ask(organisation, &IDataRow::get_Index));
        });
    }
    HRESULT GetOrgIcon(IDataRow* organisation, VARIANT_BOOL, BSTR* icon) override {
        return ApiCall(icon, [&] {
            RequireArgument(organisation);
            return E_NOTIMPL;
        });
    }
    HRESULT get_Title(BSTR* title) override {
        return title ? ApiResult(title, [&] { return EscapeHtml(L"Организации категории \"" + m_caption + L'"'); })
                     : E_INVALIDARG;
    }
    HRESULT get_TitleIcon(BSTR* icon) override { return icon ? get_Tag(icon) : E_INVALIDARG; }
    HRESULT get_Images(IRasterSet** images) override {
        return ApiResult(images, [&] { return FailIfNull(m_images); });
    }

    // For the core

    HRESULT AddFeature(LONG building) override {
        return ApiCall([&] {
            if (++m_buildings[building] == 1 && m_filler)
                m_filler->AddByID(building);
        });
    }
    HRESULT RemoveFeature(LONG building) override {
        return ApiCall([&] {
            const auto counted = m_buildings.find(building);
            if (counted == m_buildings.end() || --counted->second != 0)
                return;
            m_buildings.erase(counted);
            if (m_filler)
                m_filler->RemoveByID(building);
        });
    }
    HRESULT SetCaption(const std::wstring& caption) override {
        return ApiCall([&] { m_caption = caption; });
    }

private:
    const std::wstring m_tag;
    const ComPtr<IRasterSet> m_images;
    const ComPtr<IMapInfoController> m_controller;
    const ComPtr<IUnknown> m_group;
    const std::weak_ptr<ILayerBlockManager> m_core;

    std::wstring m_caption = L"Заметки";
    ComPtr<IMapInfoLayerFiller> m_filler;
    bool m_visible = true;
    /// How often each has been added.
    std::map<LONG, int> m_buildings;
};

} // namespace

ComPtr<IUnknown> MakeNodesInfoLayerBlockGroup(ComPtr<IRaster> icon) {
    return MakeObject<NodesInfoLayerBlockGroup>(std::move(icon)).As<IUnknown>();
}

ComPtr<INodeLayerBlock> MakeNodesInfoBlock(std::wstring tag, ComPtr<IRasterSet> images,
                                           ComPtr<IMapInfoController> controller, ComPtr<IUnknown> group,
                                           std::weak_ptr<ILayerBlockManager> core) {
    return MakeObject<NodesInfoBlock>(std::move(tag), std::move(images), std::move(controller), std::move(group),
                                      std::move(core));
}

} // namespace LumoNotes

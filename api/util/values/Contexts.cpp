#include "api/util/values/Contexts.h"

#include "api/util/ApiCall.h"
#include "platform/objects/ExtendedObject.h"

#include <map>

namespace VeskUtil {

using namespace VeskCore;

namespace {

class ContextBase : public Object<IContextBase2> {
public:
    HRESULT get_CustomInfo(BSTR key, VARIANT* value) override {
        return ApiCall(value, [&] {
            const auto found = m_entries.find(RequireText(key));
            return found == m_entries.end() ? S_FALSE : VariantCopy(value, &found->second.value);
        });
    }

    HRESULT put_CustomInfo(BSTR key, VARIANT value) override {
        return ApiCall([&] {
            const std::wstring name(RequireText(key));
            Variant copy(value);
            Entry& entry = m_entries[name];
            if (entry.locked)
                return E_FAIL;

            entry.value = std::move(copy);
            return S_OK;
        });
    }

    HRESULT LockCustomInfo(BSTR key, VARIANT value) override {
        return ApiCall([&] {
            const std::wstring name(RequireText(key));
            return m_entries.emplace(name, Entry{value, true}).second ? S_OK : E_FAIL;
        });
    }

private:
    struct Entry {
        Variant value;
        bool locked = false;
    };

    std::map<std::wstring, Entry, std::less<>> m_entries;
};

class ContextMenuMapViewContext final : public ExtendedObject<ContextBase, IPopupMenuMapViewContext> {
public:
    ContextMenuMapViewContext(ComPtr<IDevPoint> screenPos, ComPtr<IDevPoint> clientPos, ComPtr<IMapPoint> mapPos)
        : m_screenPos(std::move(screenPos)), m_clientPos(std::move(clientPos)), m_mapPos(std::move(mapPos)) {}

    HRESULT get_ScreenPos(IDevPoint** point) override {
        return ApiResult(point, [&] { return FalseIfNull(m_screenPos); });
    }

    HRESULT get_ClientPos(IDevPoint** point) override {
        return ApiResult(point, [&] { return FalseIfNull(m_clientPos); });
    }

    HRESULT get_MapPos(IMapPoint** point) override {
        return ApiResult(point, [&] { return FalseIfNull(m_mapPos); });
    }

private:
    ComPtr<IDevPoint> m_screenPos;
    ComPtr<IDevPoint> m_clientPos;
    ComPtr<IMapPoint> m_mapPos;
};

class CommandPopupInternal final : public Object<ICommandPopup> {
public:
    explicit CommandPopupInternal(ComPtr<IUnknown> control) : m_control(std::move(control)) {}

    HRESULT get_PopupControl(IUnknown** control) override {
        return ApiResult(control, [&] {
            if (!m_control)
                RefuseCall(E_FAIL);
            return m_control;
        });
    }

private:
    ComPtr<IUnknown> m_control;
};

class StatusFeedbackCOMObject final : public Object<IStatusFeedback> {
public:
    HRESULT get_Done(VARIANT_BOOL* done) override {
        return ApiResult(done, [&] { return m_done; });
    }

    HRESULT put_Done(VARIANT_BOOL done) override {
        if (m_done && !done)
            return S_FALSE;
        m_done = done;
        return S_OK;
    }

private:
    bool m_done = false;
};

} // namespace

ComPtr<IContextBase> CreateContextBase() {
    return MakeObject<ContextBase>();
}

ComPtr<IPopupMenuMapViewContext>
CreateContextMenuMapViewContext(ComPtr<IDevPoint> screenPos, ComPtr<IDevPoint> clientPos, ComPtr<IMapPoint> mapPos) {
    return MakeObject<ContextMenuMapViewContext>(std::move(screenPos), std::move(clientPos), std::move(mapPos));
}

ComPtr<ICommandPopup> CreateCommandPopup(ComPtr<IUnknown> control) {
    return MakeObject<CommandPopupInternal>(std::move(control));
}

ComPtr<IStatusFeedback> CreateStatusFeedback() {
    return MakeObject<StatusFeedbackCOMObject>();
}

} // namespace VeskUtil

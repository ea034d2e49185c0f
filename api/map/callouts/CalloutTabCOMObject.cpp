#include "api/map/callouts/CalloutTabCOMObject.h"

#include "api/idl/HtmlView.h"
#include "api/map/callouts/CalloutCOMObject.h"
#include "api/util/ApiCall.h"
#include "api/util/rasters/RasterSets.h"
#include "api/util/rasters/Rasters.h"
#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "map/view/callouts/ICalloutHTMLTab.h"
#include "ui/html/view/ElementHTMLite.h"

using namespace VeskCore;
using jqMap::ICalloutHTMLTab;

namespace {

constexpr int kTitleIconSize = 16;

std::wstring TextOf(BSTR text) {
    return std::wstring(BstrView(text));
}

std::wstring ReadBody(const ElementHTMLite& page) {
    const std::string body = page.GetRootElement().SelectFirst("body").OuterHtml();
    if (body.empty())
        throw Tesvil::exception("the page has no body");
    const std::size_t start = body.find('>') + 1;
    return AnsiToWide(body.substr(start, body.rfind('<') - start));
}

/// Of the element, or else of the nearest one around it that has one.
std::wstring BlockIdOf(HtmlElement element) {
    for (; element; element = element.Parent())
        if (const auto id = element.Attribute("id"))
            return AnsiToWide(*id);
    return {};
}

class CalloutCloseSink final : public Object<CalloutEventsSink> {
public:
    explicit CalloutCloseSink(std::function<void()> onClose) : m_onClose(std::move(onClose)) {}

private:
    void OnClose() override { m_onClose(); }

    std::function<void()> m_onClose;
};

class CalloutTabCOMObject final : public Object<ICalloutTab3, Private::ICalloutTabInternal, ConnectionPointContainer>,
                                  private ILinkHandler,
                                  private IMouseClickHandler,
                                  private jqMap::ICalloutTabObserver {
public:
    CalloutTabCOMObject(CalloutCOMObject& callout, int id) : m_callout(&callout), m_id(id), m_served(GetEngineTab()) {
        HandEventsTo(this);
        const auto sink = MakeObject<CalloutCloseSink>([this] { FireDestroyed(); });
        AtlAdvise(GetCallout(), sink.Get(), _ICalloutEvents::kIid, &m_cookie);
    }

    HRESULT get_Callout(ICallout** callout) override {
        return ApiResult(callout, [&] { return GetCallout(); });
    }

    // The header

    HRESULT get_Title(BSTR* title) override {
        return ApiResult(title, [&] { return GetEngineTab()->GetTitle(); });
    }

    HRESULT put_Title(BSTR title) override {
        return title ? ApiCall([&] { GetEngineTab()->SetTitle(TextOf(title)); }) : E_INVALIDARG;
    }

    HRESULT get_Description(BSTR* description) override {
        return ApiResult(description, [&] { return GetEngineTab()->GetDescription(); });
    }

    HRESULT put_Description(BSTR description) override {
        return description ? ApiCall([&] { GetEngineTab()->SetDescription(TextOf(description)); }) : E_INVALIDARG;
    }

    HRESULT get_TitleIcon(IUnknown** icon) override {
        return ApiResult(icon, [&] {
            const auto picture = GetEngineTab()->GetImage();
            return picture ? VeskUtil::CreateRasterObject(picture) : nullptr;
        });
    }

    HRESULT putref_TitleIcon(IUnknown* icon) override {
        return ApiCall([&] {
            RequireArgument(icon);
            const auto nearest = VeskUtil::PickRasterForSize(icon, kTitleIconSize, kTitleIconSize);
            const auto picture =
                VeskUtil::ReadRaster(VeskUtil::FitRasterToSize(nearest, kTitleIconSize, kTitleIconSize));
            if (!picture)
                return E_FAIL;
            GetEngineTab()->SetImage(picture);
            return S_OK;
        });
    }

    // The page

    HRESULT get_Text(BSTR* text) override {
        return ApiResult(text, [&] {
            const auto tab = GetEngineTab();
            return m_textHidden ? std::wstring() : ReadBody(tab->GetElement());
        });
    }

    HRESULT put_Text(BSTR text) override {
        return ApiCall([&] { GetEngineTab()->SetHtml(TextOf(text)); });
    }

    HRESULT get_Images(IRasterSet** images) override {
        return ApiResult(images, [&] {
            GetCallout();
            return m_images;
        });
    }

    HRESULT putref_Images(IRasterSet* images) override {
        return ApiCall([&] {
            const auto tab = GetEngineTab();
            tab->GetElement().SetImages(VeskUtil::ReadImageMap(images));
            m_images = images;

            // The page may have been laid out with the earlier pictures.
            tab->GetElement().GetRootElement().Update(kHtmlMeasureDeep | kHtmlRedrawNow);
        });
    }

    HRESULT get_Attribute(BSTR id, BSTR name, BSTR* value) override {
        return Read(&ElementHTMLite::GetAttribute, id, name, value);
    }

    HRESULT put_Attribute(BSTR id, BSTR name, BSTR value) override {
        return Write(&ElementHTMLite::SetAttribute, id, name, value);
    }

    HRESULT get_StyleAttribute(BSTR id, BSTR name, BSTR* value) override {
        return Read(&ElementHTMLite::GetStyleAttribute, id, name, value);
    }

    HRESULT put_StyleAttribute(BSTR id, BSTR name, BSTR value) override {
        return Write(&ElementHTMLite::SetStyleAttribute, id, name, value);
    }

    HRESULT EnsureVisible(BSTR id) override {
        return ApiCall([&] {
            RequireText(id);
            GetEngineTab()->GetElement().EnsureVisible(TextOf(id));
        });
    }

    HRESULT ModifyHTML(BSTR id, HTMLModificationType type, BSTR html) override {
        return ApiCall([&] {
            const auto place = static_cast<HtmlPlace>(type);
            RequireText(id);
            RequireArgument(place >= HtmlPlace::Content && place <= HtmlPlace::After);
            GetEngineTab()->GetElement().ModifyHTML(TextOf(id), place, TextOf(html));
        });
    }

    // ICalloutTabInternal

    int GetTabId() const override { return m_id; }
    void SetTextHidden(bool hidden) override { m_textHidden = hidden; }
    std::unique_ptr<CalloutTabOwnedObject>& GetOwnedObjectSlot() override { return m_ownedObject; }

    std::wstring GetBodyHtml() const override try {
        return ReadBody(GetEngineTab()->GetElement());
    } catch (const std::exception&) {
        return {};
    }

    void Detach() override {
        HandEventsTo(nullptr);
        if (ICallout* callout = std::exchange(m_callout, nullptr))
            AtlUnadvise(callout, _ICalloutEvents::kIid, m_cookie);
    }

private:
    using Getter = bool (ElementHTMLite::*)(const std::wstring&, const std::string&, std::wstring&) const;
    using Setter = bool (ElementHTMLite::*)(const std::wstring&, const std::string&, const std::wstring&);

    ICallout* GetCallout() const {
        if (!m_callout)
            throw Tesvil::exception("object is detached");
        return m_callout;
    }

    std::shared_ptr<ICalloutHTMLTab> GetEngineTab() const {
        auto tab = m_callout ? m_callout->GetEngineTab(m_id) : nullptr;
        if (!tab)
            throw Tesvil::exception("the tab has left its callout");
        return tab;
    }

    HRESULT Read(Getter getter, BSTR id, BSTR name, BSTR* value) const {
        if (SysStringLen(id) == 0 || SysStringLen(name) == 0)
            return E_INVALIDARG;
        return ApiResult(value, [&] {
            std::wstring text;
            const bool found = (GetEngineTab()->GetElement().*getter)(TextOf(id), WideToAnsi(BstrView(name)), text);
            return found ? std::optional(text) : std::nullopt;
        });
    }

    HRESULT Write(Setter setter, BSTR id, BSTR name, BSTR value) const {
        return ApiCall([&] {
            RequireArgument(SysStringLen(id) != 0 && SysStringLen(name) != 0 && value);
            const auto tab = GetEngineTab();
            return (tab->GetElement().*setter)(TextOf(id), WideToAnsi(BstrView(name)), TextOf(value)) ? S_OK : S_FALSE;
        });
    }

    // Events. A sink may let the last reference go, so each holds one meanwhile.

    void HandEventsTo(CalloutTabCOMObject* receiver) {
        if (const auto tab = m_served.lock()) {
            tab->SetLinkHandler(receiver);
            tab->SetEventSink(receiver);
            tab->SetObserver(receiver);
        }
    }

    void OnLink(const std::wstring& url) override {
        const ComPtr<ICalloutTab> self = this;
        m_events.Fire_OnAction(Bstr(url).Get());
    }

    void OnMouseClick(Button button, const HtmlElement& element) override {
        const ComPtr<ICalloutTab> self = this;
        if (const std::wstring id = BlockIdOf(element); button == kLeftButton && !id.empty())
            m_events.Fire_OnLeftMouseButtonClick(Bstr(id).Get());
    }

    void OnActiveTabRemoved() override { FireDestroyed(); }

    void FireDestroyed() {
        const ComPtr<ICalloutTab> self = this;
        m_events.Fire_OnDestroyed();
    }

    CalloutCOMObject* m_callout;
    const int m_id;
    /// The engine's tab that points here, also after it has left the callout.
    const std::weak_ptr<ICalloutHTMLTab> m_served;
    DWORD m_cookie = 0;

    ComPtr<IRasterSet> m_images;
    bool m_textHidden = false;
    std::unique_ptr<CalloutTabOwnedObject> m_ownedObject;
    CProxy_ICalloutTabEvents m_events{*this};
};

} // namespace

ComPtr<ICalloutTab> CreateCalloutTabObject(CalloutCOMObject& callout, int id) {
    return MakeObject<CalloutTabCOMObject>(callout, id);
}

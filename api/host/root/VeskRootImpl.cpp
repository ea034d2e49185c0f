#include "api/host/root/VeskRootImpl.h"

#include "api/host/BaseCollection.h"
#include "api/idl/BaseView.h"
#include "api/util/ApiCall.h"
#include "app/shell/StartUpDlg.h"
#include "app/shell/Switches.h"
#include "app/shell/VeskApp.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/OpenFrames.h"
#include "app/view/StartUpProgress.h"
#include "core/Exceptions.h"
#include "core/log/Log.h"
#include "core/system/SystemHelpers.h"
#include "core/text/Conversion.h"
#include "core/text/StringResource.h"
#include "platform/objects/ComError.h"
#include "platform/system/Errors.h"
#include "strings/EngineText.h"
#include "strings/StartText.h"
#include "ui/frame/VeskBaseViewFrame.h"

using namespace VeskCore;

namespace {

/// Takes a step that fails only if the city's file can't be read, and then tells which one that is.
template <class Step>
auto ReadCity(IBaseReference& base, const Step& step) try {
    return step();
} catch (const InitializationAbortException&) {
    throw;
} catch (const std::bad_alloc&) {
    throw tstd::umsgexception(Platform::ErrorText(ERROR_NOT_ENOUGH_MEMORY));
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"BaseViewThreadContext") << "Can't open the city: " << error.what();
    throw tstd::umsgexception(LoadStringResource(StartText::kCityNotFound) + L"\n" +
                              Ask(&base, &IBaseReference::get_FullName) + L"\n" +
                              Ask(&base, &IBaseReference::get_FullPath));
}

bool HasOpenFrame(const BaseViewThreadContext& context) {
    return context.GetFrame() && !context.GetFrame()->IsClosing();
}

/// Closes what has been built of a view that is not going to be used.
void DropView(BaseViewThreadContext& context) try { context.ReleaseFrame(true); } catch (const std::exception&) {
    // The reason why it is dropped is the one to tell.
}

std::shared_ptr<BaseViewThreadContext> MakeContext(IBaseReference* base) {
    VerifyBaseCompatible(base);
    return ReadCity(*base, [&] { return std::make_shared<BaseViewThreadContext>(base); });
}

/// Its file may have gone since the dialog listed it.
ComPtr<IBaseReference> FindChosenBase(IBaseCollection& collection, const std::wstring& path) {
    auto base = TryFindBase(collection, path);
    if (!base)
        throw tstd::umsgexception(LoadStringResource(StartText::kCityNotFound) + L"\n" + path);
    return base;
}

/// Returns when the view is built and the dialog has closed, or when the user has picked another city.
void OpenUnderDialog(BaseViewThreadContext& context, const StartUpDlg& dialog) try {
    ReadCity(*context.GetBaseReference(), [&] { context.OpenView(dialog.Handle()); });
    dialog.WaitPumpingMessages();
} catch (const InitializationAbortException&) {
    if (!dialog.GetChosenBase())
        throw;
}

} // namespace

std::shared_ptr<VeskRoot::Impl> VeskRoot::Impl::Share() {
    static std::weak_ptr<Impl> shared;
    std::shared_ptr<Impl> impl = shared.lock();
    if (!impl)
        shared = impl = std::make_shared<Impl>();
    return impl;
}

IBaseCollection& VeskRoot::Impl::GetCollection() {
    if (!m_collection)
        m_collection = GetBaseCollection();
    return *m_collection.Get();
}

HRESULT VeskRoot::Impl::GetBaseView(IBaseReference* base, bool run, bool allowChange, const ClientIdentityPtr& identity,
                                    IBaseViewThread** view) {
    if (view)
        *view = nullptr;
    if (m_busy || OpenFrames::Instance().IsClosing())
        return E_FAIL;
    if (!view)
        return E_POINTER;
    if (!ComPtr(base).As<VeskHidden::IBaseReferencePriv>())
        return E_INVALIDARG;

    if (const Context open = FindBaseView(base)) {
        *view = open->GetBaseViewThread(identity).Detach();
        return S_OK;
    }
    if (!run)
        return S_FALSE;

    try {
        m_busy = true;
        const std::shared_ptr<bool> busyGuard(&m_busy, [](bool* busy) { *busy = false; });
        return StartBaseView(base, allowChange, identity, view);
    } catch (const std::exception& error) {
        ShowResourceMessage(StartText::kCannotStart, EngineText::kProgramName, AnsiToWide(error.what()).c_str());
    } catch (...) {
        ShowResourceMessage(StartText::kCannotStart, EngineText::kProgramName);
    }
    return E_FAIL;
}

HRESULT VeskRoot::Impl::StartBaseView(IBaseReference* base, bool allowChange, const ClientIdentityPtr& identity,
                                      IBaseViewThread** view) {
    ApplySkin();
    Context context = MakeContext(base);

    try {
        BuildBaseView(context, allowChange);
        if (!HasOpenFrame(*context)) {
            DropView(*context);
            return E_ABORT;
        }
        ShowBaseView(context);
    } catch (...) {
        DropView(*context);
        throw;
    }
    *view = context->GetBaseViewThread(identity).Detach();
    return S_OK;
}

void VeskRoot::Impl::BuildBaseView(Context& context, bool allowChange) {
    const StartUpDlg dialog =
        ReadCity(*context->GetBaseReference(), [&] { return StartUpDlg::Start(*context, allowChange); });
    const auto keptInFront = VeskApp::Instance().MakeStartUpDlgGuard(dialog.Handle());
    for (;;) {
        OpenUnderDialog(*context, dialog);
        const std::optional<std::wstring> chosen = dialog.GetChosenBase();
        if (!chosen)
            return;

        context->ReleaseFrame(false);
        context = MakeContext(FindChosenBase(GetCollection(), *chosen).Get());
        ReadCity(*context->GetBaseReference(), [&] { dialog.Restart(*context); });
    }
}

void VeskRoot::Impl::ShowBaseView(const Context& context) {
    OpenFrames::Instance().RegisterFrame(*context->GetFrame());
    m_openViews[context->GetBaseReference()] = context;
    context->ShowFrame();
}

VeskRoot::Impl::Context VeskRoot::Impl::FindBaseView(IBaseReference* base) const {
    const auto found = m_openViews.find(base);
    return found != m_openViews.end() && HasOpenFrame(*found->second) ? found->second : nullptr;
}

void VeskRoot::Impl::RetireBaseView(IBaseReference* base) {
    // The caller may be a half-built second view of a base that is open.
    const auto found = m_openViews.find(base);
    if (found == m_openViews.end() || HasOpenFrame(*found->second))
        return;
    m_closingViews[base] = std::move(found->second);
    m_openViews.erase(found);
}

void VeskRoot::Impl::ForgetBaseView(IBaseReference* base) {
    // The context ends only when the map is whole again.
    [[maybe_unused]] const auto forgotten = m_closingViews.extract(base);
}

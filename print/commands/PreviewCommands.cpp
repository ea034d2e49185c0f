#include "print/commands/PreviewCommands.h"

#include "api/util/commands/Commands.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "app/view/BaseViewThreadContext.h"
#include "platform/objects/Variant.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "print/VeskPrintPreview.h"
#include "print/preview/VeskPrintPreviewView.h"
#include "print/printer/PrinterSettings.h"
#include "strings/FrameText.h"
#include "strings/PrintText.h"
#include "ui/frame/FrameModeSwitcher.h"
#include "ui/frame/ribbon/AppMenu.h"
#include "ui/frame/view/TellFailure.h"

using namespace VeskCore;

namespace {

struct Appearance {
    const wchar_t* placementCode;
    const wchar_t* tag;
    UINT caption;
    UINT description;
    std::vector<int> icons;
};

class CommandButtonBase : public VeskUtil::VisibleStateCommandBase {
protected:
    CommandButtonBase(BaseViewThreadContext& context, const Appearance& appearance, LONG accelerator = 0)
        : m_context(context) {
        Init(appearance.placementCode, appearance.tag, appearance.caption, appearance.description,
             GetDefaultRasterLoader().CreateRasterBag(appearance.icons), accelerator);
    }

    BaseViewThreadContext& GetContext() const { return m_context; }
    VeskPrintPreview& GetPreview() const { return m_context.GetPrintPreview(); }

private:
    BaseViewThreadContext& m_context;
};

class PrintCommandButtonPrint final : public CommandButtonBase {
public:
    explicit PrintCommandButtonPrint(BaseViewThreadContext& context)
        : CommandButtonBase(context, {L"1000Preview:100",
                                      L"Vesk.PrintCommandButtonPrint",
                                      PrintText::kPrint,
                                      PrintText::kPrintTip,
                                      {567, 456}}) {}

private:
    void Execute() override { PrinterSettings::Instance().Print(GetPreview().GetPrinterClient()); }
};

class PrintCommandButtonPrintParams final : public CommandButtonBase {
public:
    explicit PrintCommandButtonPrintParams(BaseViewThreadContext& context)
        : CommandButtonBase(context, {L"1000PrintPreview:200",
                                      L"Vesk.PrintCommandButtonPrintParams",
                                      PrintText::kSettings,
                                      PrintText::kSettingsTip,
                                      {566, 457}}) {}

private:
    void Execute() override { PrinterSettings::Instance().PageSetup(GetPreview().GetPrinterClient()); }
};

class PrintCommandButtonComment final : public ExtendedObject<CommandButtonBase, IPropertySet> {
public:
    explicit PrintCommandButtonComment(BaseViewThreadContext& context)
        : ExtendedObject(context, Appearance{L"1000Areas:0100",
                                             L"Vesk.PrintCommandButtonComment",
                                             PrintText::kComment,
                                             PrintText::kCommentTip,
                                             {562, 461}}) {}

    HRESULT get_Property(BSTR name, VARIANT* value) override {
        return ApiCall(value, [&] {
            if (BstrView(name) != L"Vesk.ButtonStyle")
                return E_FAIL;
            *value = {.vt = VT_INT, .intVal = 4}; // a large icon over the caption
            return S_OK;
        });
    }
    HRESULT put_Property(BSTR, VARIANT) override { return E_NOTIMPL; }

private:
    bool IsChecked() const override { return GetPreview().AreCommentsShown(); }
    void Execute() override { GetPreview().ShowComments(!GetPreview().AreCommentsShown()); }
};

class PrintCommandButtonPrevPage final : public CommandButtonBase {
public:
    explicit PrintCommandButtonPrevPage(BaseViewThreadContext& context)
        : CommandButtonBase(context, {L"1000ViewPreview:200",
                                      L"Vesk.PrintCommandButtonPrevPage",
                                      PrintText::kPreviousPage,
                                      PrintText::kPreviousPageTip,
                                      {463}}) {}

private:
    bool IsEnabled() const override { return GetPreview().GetView().GetCurrentPage() != 1; }
    void Execute() override {
        VeskPrintPreviewView& view = GetPreview().GetView();
        view.SetPage(view.GetCurrentPage() - 1);
    }
};

class PrintCommandButtonNextPage final : public CommandButtonBase {
public:
    explicit PrintCommandButtonNextPage(BaseViewThreadContext& context)
        : CommandButtonBase(context, {L"1000ViewPreview:300",
                                      L"Vesk.PrintCommandButtonNextPage",
                                      PrintText::kNextPage,
                                      PrintText::kNextPageTip,
                                      {464}}) {}

private:
    bool IsEnabled() const override {
        const VeskPrintPreviewView& view = GetPreview().GetView();
        return view.GetCurrentPage() != view.GetPageCount();
    }
    void Execute() override {
        VeskPrintPreviewView& view = GetPreview().GetView();
        view.SetPage(view.GetCurrentPage() + 1);
    }
};

class PrintCommandButtonCancel final : public CommandButtonBase {
public:
    explicit PrintCommandButtonCancel(BaseViewThreadContext& context)
        : CommandButtonBase(context, {L"1500ViewPreview:400",
                                      L"Vesk.PrintCommandButtonCancel",
                                      PrintText::kClose,
                                      PrintText::kCloseTip,
                                      {561, 484}}) {}

private:
    void Execute() override { GetContext().GetViewModeSwitch().SwitchMode(BaseFrameViewModeStandard); }
};

class PrintCmdMenuRibbon final : public CommandButtonBase {
public:
    explicit PrintCmdMenuRibbon(BaseViewThreadContext& context)
        : CommandButtonBase(
              context,
              {AppMenuPlace::kPrint, L"Vesk.PrintMenu", PrintText::kPrintItem, PrintText::kPrintItemTip, {281, 282}},
              VeskUtil::MakeAccelerator('P', FCONTROL)) {}

private:
    void Execute() override {
        try {
            PrinterSettings::Instance().CheckDefaultPrinter();
        } catch (int message) {
            MessageBoxW(nullptr, LoadStringResource(message).c_str(), nullptr, MB_TASKMODAL | MB_ICONERROR);
            RefuseCall(S_FALSE);
        }
        OpenPreview();
    }

    void OpenPreview() const {
        try {
            GetContext().GetViewModeSwitch().SwitchMode(BaseFrameViewModePrintPreview);
        } catch (const std::exception& error) {
            TellFailure(GetActiveWindow(), FrameText::kCommandFailed, error);
            throw;
        }
    }
};

} // namespace

ComPtr<IUnknown> MakePrintCommand(BaseViewThreadContext& context) {
    return VeskUtil::MakeCommand<PrintCommandButtonPrint>(context);
}

ComPtr<IUnknown> MakePrintParamsCommand(BaseViewThreadContext& context) {
    return VeskUtil::MakeCommand<PrintCommandButtonPrintParams>(context);
}

ComPtr<IUnknown> MakeCommentCommand(BaseViewThreadContext& context) {
    return VeskUtil::MakeCommand<PrintCommandButtonComment>(context);
}

ComPtr<IUnknown> MakePrevPageCommand(BaseViewThreadContext& context) {
    return VeskUtil::MakeCommand<PrintCommandButtonPrevPage>(context);
}

ComPtr<IUnknown> MakeNextPageCommand(BaseViewThreadContext& context) {
    return VeskUtil::MakeCommand<PrintCommandButtonNextPage>(context);
}

ComPtr<IUnknown> MakeCloseCommand(BaseViewThreadContext& context) {
    return VeskUtil::MakeCommand<PrintCommandButtonCancel>(context);
}

ComPtr<IUnknown> MakePrintMenuCommand(BaseViewThreadContext& context) {
    return VeskUtil::MakeCommand<PrintCmdMenuRibbon>(context);
}

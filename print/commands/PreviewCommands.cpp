#include "print/commands/PreviewCommands.h"

#include "api/util/commands/Commands.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "platform/objects/Variant.h"
#include "platform/windows/AskOthers.h"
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
    explicit CommandButtonBase(const Appearance& appearance, LONG accelerator = 0) {
        Init(appearance.placementCode, appearance.tag, appearance.caption, appearance.description,
             GetDefaultRasterLoader().CreateRasterBag(appearance.icons), accelerator);
    }
};

class PreviewButton : public CommandButtonBase {
protected:
    PreviewButton(VeskPrintPreview& preview, const Appearance& appearance)
        : CommandButtonBase(appearance), m_preview(preview) {}

    VeskPrintPreview& GetPreview() const { return m_preview; }

private:
    VeskPrintPreview& m_preview;
};

class PrintCommandButtonPrint final : public PreviewButton {
public:
    explicit PrintCommandButtonPrint(VeskPrintPreview& preview)
        : PreviewButton(preview, {L"1000Preview:100",
                                  L"Vesk.PrintCommandButtonPrint",
                                  PrintText::kPrint,
                                  PrintText::kPrintTip,
                                  {567, 456}}) {}

private:
    void Execute() override { PrinterSettings::Instance().Print(GetPreview().GetPrinterClient()); }
};

class PrintCommandButtonPrintParams final : public PreviewButton {
public:
    explicit PrintCommandButtonPrintParams(VeskPrintPreview& preview)
        : PreviewButton(preview, {L"1000PrintPreview:200",
                                  L"Vesk.PrintCommandButtonPrintParams",
                                  PrintText::kSettings,
                                  PrintText::kSettingsTip,
                                  {566, 457}}) {}

private:
    void Execute() override { PrinterSettings::Instance().PageSetup(GetPreview().GetPrinterClient()); }
};

class PrintCommandButtonComment final : public ExtendedObject<PreviewButton, IPropertySet> {
public:
    explicit PrintCommandButtonComment(VeskPrintPreview& preview)
        : ExtendedObject(preview, Appearance{L"1000Areas:0100",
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

class PrintCommandButtonPrevPage final : public PreviewButton {
public:
    explicit PrintCommandButtonPrevPage(VeskPrintPreview& preview)
        : PreviewButton(preview, {L"1000ViewPreview:200",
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

class PrintCommandButtonNextPage final : public PreviewButton {
public:
    explicit PrintCommandButtonNextPage(VeskPrintPreview& preview)
        : PreviewButton(preview, {L"1000ViewPreview:300",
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
    explicit PrintCommandButtonCancel(FrameModeSwitcher& modes)
        : CommandButtonBase({L"1500ViewPreview:400",
                             L"Vesk.PrintCommandButtonCancel",
                             PrintText::kClose,
                             PrintText::kCloseTip,
                             {561, 484}}),
          m_modes(modes) {}

private:
    void Execute() override { m_modes.SwitchMode(BaseFrameViewModeStandard); }

    FrameModeSwitcher& m_modes;
};

class PrintCmdMenuRibbon final : public CommandButtonBase {
public:
    explicit PrintCmdMenuRibbon(FrameModeSwitcher& modes)
        : CommandButtonBase(
              {AppMenuPlace::kPrint, L"Vesk.PrintMenu", PrintText::kPrintItem, PrintText::kPrintItemTip, {281, 282}},
              VeskUtil::MakeAccelerator('P', FCONTROL)),
          m_modes(modes) {}

private:
    void Execute() override {
        try {
            PrinterSettings::Instance().CheckDefaultPrinter();
        } catch (int message) {
            if (!Platform::HasUserGoneOn())
                MessageBoxW(nullptr, LoadStringResource(message).c_str(), nullptr, MB_TASKMODAL | MB_ICONERROR);
            RefuseCall(S_FALSE);
        }
        OpenPreview();
    }

    void OpenPreview() const {
        try {
            m_modes.SwitchMode(BaseFrameViewModePrintPreview);
        } catch (const std::exception& error) {
            TellFailure(GetActiveWindow(), FrameText::kCommandFailed, error);
            throw;
        }
    }

    FrameModeSwitcher& m_modes;
};

} // namespace

ComPtr<IUnknown> MakePrintCommand(VeskPrintPreview& preview) {
    return VeskUtil::MakeCommand<PrintCommandButtonPrint>(preview);
}

ComPtr<IUnknown> MakePrintParamsCommand(VeskPrintPreview& preview) {
    return VeskUtil::MakeCommand<PrintCommandButtonPrintParams>(preview);
}

ComPtr<IUnknown> MakeCommentCommand(VeskPrintPreview& preview) {
    return VeskUtil::MakeCommand<PrintCommandButtonComment>(preview);
}

ComPtr<IUnknown> MakePrevPageCommand(VeskPrintPreview& preview) {
    return VeskUtil::MakeCommand<PrintCommandButtonPrevPage>(preview);
}

ComPtr<IUnknown> MakeNextPageCommand(VeskPrintPreview& preview) {
    return VeskUtil::MakeCommand<PrintCommandButtonNextPage>(preview);
}

ComPtr<IUnknown> MakeCloseCommand(FrameModeSwitcher& modes) {
    return VeskUtil::MakeCommand<PrintCommandButtonCancel>(modes);
}

ComPtr<IUnknown> MakePrintMenuCommand(FrameModeSwitcher& modes) {
    return VeskUtil::MakeCommand<PrintCmdMenuRibbon>(modes);
}

#include "city/City.h"
#include "core/drawing/OffscreenDC.h"
#include "core/text/Conversion.h"
#include "platform/drawing/Drawing.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Messages.h"
#include "tools/probe/Verb.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"
#include "ui/html/view/ElementHTMLite.h"

#include <fstream>
#include <iterator>

namespace Probe {
namespace {

constexpr int kMaxSide = 16384;

std::ostream& operator<<(std::ostream& out, const RECT& rect) {
    return out << rect.left << ',' << rect.top << ',' << rect.right << ',' << rect.bottom;
}

class CallbackPrinter : public IElementHTMLiteEventHandler {
public:
    explicit CallbackPrinter(std::ostream& out) : m_out(out) {}

    void OnLink(const std::wstring& href) override { m_out << "link " << WideToAnsi(href) << '\n'; }
    void OnInvalidate(const RECT& area) override { m_out << "invalidate " << area << '\n'; }
    void OnLeftClick(int x, int y) override { m_out << "left click " << x << ',' << y << '\n'; }
    void OnRightClick(int x, int y) override { m_out << "right click " << x << ',' << y << '\n'; }
    void OnButton(const std::wstring& id) override { m_out << "button " << WideToAnsi(id) << '\n'; }
    void OnScroll(UINT command, int position, bool vertical) override {
        m_out << "scroll " << command << ' ' << position << (vertical ? " vertical\n" : " horizontal\n");
    }

private:
    std::ostream& m_out;
};

std::shared_ptr<HtmlUi::ZipArchivePathAdapter> FolderOf(const std::string& path, City& city) {
    return HtmlUi::GetResourceArchive().GetAdapter(AnsiToWide(path.substr(0, path.rfind('/') + 1)), &city);
}

/// A file on disk takes its pictures from the top of the archives, a file of the archives from its own folder.
void Load(ElementHTMLite& element, const std::string& path, City& city) {
    std::ifstream file(path, std::ios::binary);
    const std::string page =
        file ? std::string(std::istreambuf_iterator(file), {}) : FolderOf("", city)->Read(AnsiToWide(path));
    element.SetImages(FolderOf(file ? "" : path, city)->Images());
    if (!element.SetContent(page.data(), page.size()))
        throw std::runtime_error((page.empty() ? "can't read " : "the view rejects ") + path);
}

void SetHtml(ElementHTMLite& element, const std::string& assignment) {
    const std::size_t sign = assignment.find('=');
    const std::wstring id = AnsiToWide(assignment.substr(0, sign));
    if (sign == std::string::npos || !element.FindElementById(id))
        throw std::invalid_argument("--set takes the id of an element, \"=\" and its new content");
    element.ModifyHTML(id, HtmlPlace::Content, AnsiToWide(assignment.substr(sign + 1)));
}

void Click(ElementHTMLite& element, const RECT& view, const std::string& point) {
    const auto at = ParseNumbers(point, 2);
    const LPARAM position = MAKELPARAM(at[0], at[1]);
    element.HandleMouseMessage(view, WM_MOUSEMOVE, 0, position);
    element.HandleMouseMessage(view, WM_LBUTTONDOWN, MK_LBUTTON, position);
    element.HandleMouseMessage(view, WM_LBUTTONUP, 0, position);
    for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);)
        DispatchMessageW(&message);
}

/// The content size leaves out the body's margins and a sideways scroll bar, so the view may have to be higher not to
/// scroll. A page that always outgrows its view keeps its bar.
int ShownHeight(ElementHTMLite& element, SIZE size) {
    constexpr int kMostTries = 3;
    for (int tries = 0; tries < kMostTries; ++tries) {
        element.Paint(OffscreenDC(nullptr, {0, 0, 1, 1}), 0, 0, size.cx, size.cy);
        const HtmlScrollInfo scroll = element.GetRootElement().ScrollInfo();
        const int missing = scroll.content.cy - scroll.view.cy;
        if (missing <= 0 && scroll.view.cx == size.cx)
            break;
        size.cy += missing > 0 ? missing : GetSystemMetrics(SM_CYHSCROLL);
    }
    return std::clamp(size.cy, 1, kMaxSide);
}

void Paint(ElementHTMLite& element, const OffscreenDC& picture) {
    FillRect(picture, &picture.Rect(), static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
    if (!element.Paint(picture, 0, 0, picture.Rect().right, picture.Rect().bottom))
        throw std::runtime_error("the page is too complex to show");
}

void PrintBoxes(const ElementHTMLite& element, std::ostream& out) {
    element.GetRootElement().Visit([&](const HtmlElement& part) {
        if (const auto id = part.Attribute("id"))
            out << "box " << *id << ' ' << part.Location(HtmlBox::Border) << '\n';
        return false;
    });
}

/// Changes the page, shows it as tall as its content, and then clicks.
void ShowPage(const Arguments& arguments, std::ostream& out) {
    const int width = ParseNumber(arguments.Required("--width"));
    if (width < 1 || width > kMaxSide)
        throw std::invalid_argument("the width is 1 to " + std::to_string(kMaxSide) + " pixels");
    City city(AnsiToWide(arguments.City()));
    CallbackPrinter callbacks(out);
    ElementHTMLite element("screen");
    element.SetEventHandler(&callbacks);
    Load(element, arguments.Word(0), city);
    for (const std::string& assignment : arguments.All("--set"))
        SetHtml(element, assignment);

    const SIZE content = element.ContentSize(width);
    const OffscreenDC picture(nullptr, {0, 0, width, ShownHeight(element, {width, content.cy})});
    Paint(element, picture);
    for (const std::string& point : arguments.All("--click")) {
        Click(element, picture.Rect(), point);
        Paint(element, picture);
    }
    out << "content " << content.cx << 'x' << content.cy << '\n';
    PrintBoxes(element, out);
    if (!SaveAsPng(picture.Bitmap(), arguments.Word(1)))
        throw std::runtime_error("can't write " + arguments.Word(1));
}

const Verb kHtml("html", "FILE --width N [--click X,Y] [--set ID=HTML] OUT.png", ShowPage);

} // namespace
} // namespace Probe

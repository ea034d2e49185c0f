#include "api/idl/ComboBoxes.h"
#include "api/idl/Criteria.h"
#include "api/idl/Geometry.h"
#include "platform/drawing/DeviceContexts.h"
#include "platform/drawing/Objects.h"
#include "platform/drawing/Shapes.h"
#include "platform/drawing/Text.h"
#include "platform/windows/Desktop.h"
#include "plugins/notes/model/Categories.h"
#include "plugins/notes/search/CommonSearchControl.h"

using namespace VeskCore;

namespace LumoNotes {
namespace {

/// From the left edge of the picture to the text.
constexpr LONG kTextIndent = 20;

RECT RectOf(const ComPtr<IDevRect>& rect) {
    return {Ask(rect, &IDevRect::get_MinX), Ask(rect, &IDevRect::get_MinY), Ask(rect, &IDevRect::get_MaxX),
            Ask(rect, &IDevRect::get_MaxY)};
}

void DrawLine(HDC dc, const std::wstring& text, RECT rect) {
    DrawTextW(dc, text.c_str(), static_cast<int>(text.size()), &rect,
              DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

class VeskControlCDCombo final : public CommonSearchControl<IEditAreaDrawer, IListBoxItemDrawer, ICategoriesSupporter> {
public:
    using CommonSearchControl::CommonSearchControl;

    /// Whatever fails leaves the box as far as it got.
    void SetUpBox() {
        ApiCall([&] {
            const auto& box = InternalControl();
            Tell(box.As<IVeskControlEditHintHolder>(), &IVeskControlEditHintHolder::put_EditHint, GetEditHint());
            Tell(box, &IVeskControl::put_Style, VeskControlStyleIcon);
            Tell(GetBox(), &IVeskControlComboBox::put_ComboBoxStyle, ComboBoxStyleDropDownList);

            const auto drawing = box.As<ICustomDrawVeskControlComboBox>();
            Tell(drawing, &ICustomDrawVeskControlComboBox::SetEditAreaDrawer, this);
            Tell(drawing, &ICustomDrawVeskControlComboBox::SetListBoxItemDrawer, this);
        });
    }

    HRESULT ReloadCategories() override {
        return ApiCall([&] {
            const auto categories = GetCategories();
            const auto box = GetBox();
            Tell(box, &IVeskControlComboBox::ResetContent);
            for (int category = 0; category < categories->Count(); ++category)
                Ask(box, &IVeskControlComboBox::AddString, categories->Name(category),
                    VARIANT{.vt = VT_ERROR, .scode = DISP_E_PARAMNOTFOUND});
        });
    }

    HRESULT get_SearchEnabled(VARIANT_BOOL* enabled) override {
        return ApiResult(enabled, [&] { return ReadSelection() >= 0; });
    }

    HRESULT FillCriteriaSet(ICriteriaSet* criteria, VARIANT_BOOL* filled) override {
        return ApiResult(filled, [&] {
            RequireArgument(criteria);
            const LONG category = ReadSelection();
            if (category < 0)
                return false;
            Tell(criteria, &ICriteriaSet::put_Criterion, CriterionName(CriterionKind::Category),
                 GetCategories()->Tag(category));
            return true;
        });
    }

    HRESULT Clear() override {
        return ApiCall([&] {
            RequireCore();
            m_currentValue.clear();
            Tell(GetBox(), &IVeskControlComboBox::put_CurSel, -1);
        });
    }

    HRESULT DrawEditArea(IEditAreaDrawInfo* info) override {
        if (!info)
            return E_POINTER;
        return ApiCall([&] {
            const HDC dc = Ask(info, &IEditAreaDrawInfo::get_WindowDC);
            const RECT rect = RectOf(Ask(info, &IEditAreaDrawInfo::get_ItemRect));
            const LONG selection = Ask(info, &IEditAreaDrawInfo::get_CurSel);
            SetTextColor(dc, GetSysColor(selection < 0 ? COLOR_GRAYTEXT : COLOR_WINDOWTEXT));
            if (selection < 0)
                DrawLine(dc, GetEditHint(), rect);
            else
                DrawCategory(dc, rect, selection);
        });
    }

    HRESULT DrawItem(IListBoxItemDrawInfo* info) override {
        return ApiCall([&] {
            RequireArgument(info);
            const HDC dc = Ask(info, &IListBoxItemDrawInfo::get_WindowDC);
            const RECT rect = RectOf(Ask(info, &IListBoxItemDrawInfo::get_ItemRect));
            const bool selected = Ask(info, &IListBoxItemDrawInfo::get_ItemState) & CustomDrawItemStateSelected;
            const LONG action = Ask(info, &IListBoxItemDrawInfo::get_ItemAction);
            if (selected || action & (CustomDrawItemActionDrawEntire | CustomDrawItemActionSelect)) {
                FillRect(dc, &rect, GetSysColorBrush(selected ? COLOR_HIGHLIGHT : COLOR_WINDOW));
                SetTextColor(dc, GetSysColor(selected ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
                SetBkMode(dc, TRANSPARENT);
            }
            DrawCategory(dc, rect, Ask(info, &IListBoxItemDrawInfo::get_ItemID));
        });
    }

private:
    ComPtr<IVeskControlComboBox> GetBox() const { return InternalControl().As<IVeskControlComboBox>(); }

    /// The chosen category, whose name becomes the current value; negative without one.
    LONG ReadSelection() {
        RequireCore();
        const auto box = GetBox();
        const LONG selection = Ask(box, &IVeskControlComboBox::get_CurSel);
        if (selection >= 0)
            m_currentValue = Ask(box, &IVeskControlComboBox::GetString, selection);
        return selection;
    }

    void DrawCategory(HDC dc, RECT rect, LONG category) const {
        if (const HIMAGELIST images = GetCategories()->GetImageList())
            ImageList_Draw(images, category, dc, rect.left, rect.top, ILD_TRANSPARENT);
        rect.left += kTextIndent;
        DrawLine(dc, Ask(GetBox(), &IVeskControlComboBox::GetString, category), rect);
    }
};

} // namespace

ComPtr<ISearchGroupControl> CreateVeskControlCDCombo(IBaseViewThread* view, Appearance appearance, SearchTexts texts,
                                                     std::weak_ptr<ISearchAndImageManager> categories) {
    const auto combo = MakeObject<VeskControlCDCombo>(CreateVeskControl(view, VeskControlTypeCustomDrawComboBox),
                                                      std::move(appearance), std::move(texts), std::move(categories));
    combo->SetUpBox();
    return combo;
}

} // namespace LumoNotes

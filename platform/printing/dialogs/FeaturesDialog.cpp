#include "platform/printing/dialogs/FeaturesDialog.h"

#include "platform/printing/dialogs/FormDialog.h"
#include "platform/windows/ComboBox.h"

#include <algorithm>
#include <span>

namespace Platform {
namespace {

constexpr std::size_t kMostRows = 10;
constexpr int kLabelWidth = 216;

enum Control { kSection = 100, kFirstLabel = 200, kFirstList = 300 };

/// Features of one group, as many as there is room for.
struct Section {
    std::wstring name;
    std::span<const PrinterFeature> features;
};

std::vector<Section> IntoSections(std::span<const PrinterFeature> features) {
    std::vector<Section> sections;
    while (!features.empty()) {
        const auto end = std::ranges::find_if(
            features, [&](const PrinterFeature& feature) { return feature.group != features.front().group; });
        const auto count = std::min<std::size_t>(end - features.begin(), kMostRows);
        const auto parts = std::ranges::count_if(
            sections, [&](const Section& section) { return section.features.front().group == features.front().group; });
        sections.push_back({features.front().group, features.first(count)});
        if (parts > 0)
            sections.back().name += L" (" + std::to_wstring(parts + 1) + L')';
        features = features.subspan(count);
    }
    return sections;
}

class FeaturesDialog final : public FormDialog {
public:
    FeaturesDialog(std::span<const PrinterFeature> features, DEVMODEW& mode)
        : FormDialog(mode.dmDeviceName, kLabelWidth), m_sections(IntoSections(features)), m_mode(mode),
          m_chosen(mode.dmFeatures) {
        if (m_sections.size() > 1) {
            AddRow(L"&Раздел");
            AddList(kSection);
        }
        std::size_t rows = 0;
        for (const Section& section : m_sections)
            rows = std::max(rows, section.features.size());
        for (int row = 0; row < static_cast<int>(rows); ++row) {
            AddRow({});
            Add(WC_STATIC, kFirstLabel + row, {}, WS_GROUP | SS_CENTERIMAGE | SS_ENDELLIPSIS | SS_NOPREFIX,
                -kLabelWidth, kLabelWidth - kGap);
            AddList(kFirstList + row);
        }
        AddButtons({{IDOK, L"ОК"}, {IDCANCEL, L"Отмена"}});
    }

private:
    void OnInit() override {
        std::vector<std::wstring> names;
        std::ranges::transform(m_sections, std::back_inserter(names), &Section::name);
        if (names.size() > 1)
            FillList(kSection, names, 0);
        ShowSection(0);
    }

    void ShowSection(std::size_t index) {
        m_shown = m_sections[index].features;
        for (std::size_t row = 0; row < kMostRows; ++row) {
            const int id = static_cast<int>(row);
            const int visibility = row < m_shown.size() ? SW_SHOW : SW_HIDE;
            ShowWindow(GetDlgItem(Handle(), kFirstLabel + id), visibility);
            ShowWindow(GetDlgItem(Handle(), kFirstList + id), visibility);
            if (row < m_shown.size())
                ShowFeature(id, m_shown[row]);
        }
        DimForbidden();
    }

    void DimForbidden() {
        DEVMODEW mode = m_mode;
        mode.dmFeatures = m_chosen;
        const std::set<PrinterChoice> forbidden = ForbiddenChoices(mode);
        for (std::size_t row = 0; row < m_shown.size(); ++row) {
            const auto& [keyword, name, group, choices, defaultChoice] = m_shown[row];
            for (std::size_t index = 0; index < choices.size(); ++index)
                SendDlgItemMessageW(Handle(), kFirstList + static_cast<int>(row), CB_ENABLEITEM, index,
                                    !forbidden.contains({keyword, choices[index].keyword}));
        }
    }

    void ShowFeature(int row, const PrinterFeature& feature) {
        const auto chosen = m_chosen.find(feature.keyword);
        const std::string& keyword = chosen == m_chosen.end() ? feature.defaultChoice : chosen->second;
        std::vector<std::wstring> names;
        std::ranges::transform(feature.choices, std::back_inserter(names), &PrinterFeature::Choice::name);
        SetDlgItemTextW(Handle(), kFirstLabel + row, feature.name.c_str());
        FillList(kFirstList + row, names,
                 std::ranges::find(feature.choices, keyword, &PrinterFeature::Choice::keyword) -
                     feature.choices.begin());
    }

    void OnCommand(int id, int event) override {
        const auto choice = event == CBN_SELCHANGE ? ChoiceOf(id) : std::nullopt;
        if (!choice)
            return;
        if (id == kSection)
            return ShowSection(*choice);

        const PrinterFeature& feature = m_shown[id - kFirstList];
        const std::string& keyword = feature.choices[*choice].keyword;
        if (keyword == feature.defaultChoice)
            m_chosen.erase(feature.keyword);
        else
            m_chosen[feature.keyword] = keyword;
        DimForbidden();
    }

    bool Accept() override {
        m_mode.dmFeatures = m_chosen;
        return true;
    }

    const std::vector<Section> m_sections;
    std::span<const PrinterFeature> m_shown;
    DEVMODEW& m_mode;
    std::map<std::string, std::string> m_chosen;
};

} // namespace

void ChooseFeatures(HWND owner, DEVMODEW& mode) {
    const std::vector<PrinterFeature> features = PrinterFeatures(mode.dmDeviceName);
    if (!features.empty())
        FeaturesDialog(features, mode).Run(owner);
}

} // namespace Platform

#pragma once

#include "plugins/layers/document/TUIProxy.h"
#include "plugins/layers/forms/Form.h"

namespace LumoLayer {

/// The page "Стиль": how an object looks. There is one for each kind, made of these groups of controls.
class TStyleFrame : public Form {
public:
    ~TStyleFrame() override;

    virtual void Load(const TUIProxy& proxy) = 0;
    /// Pictures of icons are put into the folder.
    virtual void Store(TUIProxy& proxy, const std::wstring& resourceFolder) const = 0;

    // As the fields say.
    TLineLook Line() const;
    TFillLook Fill() const;

protected:
    /// The handler is told of each change that the map can show at once.
    explicit TStyleFrame(std::function<void()> onChange = nullptr) : m_onChange(std::move(onChange)) {}

    using Items = std::vector<DialogItem>;
    static constexpr int kTop = 8;
    static constexpr int kGroupHeight = 52;
    static constexpr int kStep = kGroupHeight + 4;

    void CreateGroups(std::initializer_list<Items> groups, HWND parent);

    // Each is as wide as the page.
    static Items LineGroup(const wchar_t* text, int top);
    static Items FillGroup(int top);
    /// With the check box that hides the label.
    static Items LabelGroup(int top);

    enum Id {
        btnLineColor = 200,
        edLineWidth,
        udLineWidth,
        btnFillColor,
        cbFillType,
        kSample,
        kChooseFont,
        cbLabelVisible
    };

    void ShowLine(const TLineLook& line);
    void ShowFill(const TFillLook& fill);
    void ShowLabel(const TLabelLook& label);
    /// A new object shows no label at first.
    void LoadLabel(const TUIProxy& proxy);
    void StoreLabel(TUIProxy& proxy) const;

    const TLabelLook& Label() const { return m_label; }
    void Changed() const;

    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCommand(int id, int event) override;

private:
    void ChooseFont();

    const std::function<void()> m_onChange;
    TLabelLook m_label;
    HFONT m_sampleFont = nullptr;
};

} // namespace LumoLayer

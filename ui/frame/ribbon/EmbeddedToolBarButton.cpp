#include "ui/frame/ribbon/EmbeddedToolBarButton.h"

#include "core/text/StringResource.h"

EmbeddedButton::EmbeddedButton(CXTPControl& control, EmbeddedButtonSetup setup)
    : m_control(control), m_shared(std::make_shared<Shared>(Shared{std::move(setup)})) {
    if (m_shared->setup.caption != 0) {
        control.SetCaption(LoadStringResource(m_shared->setup.caption));
        control.SetTooltip(control.GetCaption());
        m_shared->shortcutText = m_shared->shortcutTextWhenDisabled = control.GetShortcutText();
    }
    control.SetStyle(m_shared->setup.style);
    control.SetFlags(xtpFlagManualUpdate);
    ShowTexts();
}

void EmbeddedButton::SetDescriptions(std::wstring description, std::wstring whenDisabled) {
    m_shared->setup.description = std::move(description);
    m_shared->setup.descriptionWhenDisabled = std::move(whenDisabled);
    ShowTexts();
}

void EmbeddedButton::SetShortcutTexts(std::wstring text, std::wstring whenDisabled) {
    m_shared->shortcutText = std::move(text);
    m_shared->shortcutTextWhenDisabled = std::move(whenDisabled);
    ShowTexts();
}

void EmbeddedButton::CopyFrom(const CXTPControl& source) {
    if (const auto* button = dynamic_cast<const EmbeddedButton*>(&source))
        m_shared = button->m_shared;
}

void EmbeddedButton::RunAction() const {
    if (m_shared->setup.execute)
        m_shared->setup.execute();
}

void EmbeddedButton::UpdateState() {
    const EmbeddedButtonSetup& setup = m_shared->setup;
    const bool enabled = !setup.isEnabled || setup.isEnabled();
    m_control.SetEnabled(enabled);
    const UINT flags = m_control.GetFlags();
    m_control.SetFlags(enabled && !setup.mouseOnly ? flags & ~xtpFlagSkipFocus : flags | xtpFlagSkipFocus);
    m_control.SetChecked(setup.isChecked && setup.isChecked());
    ShowTexts();
}

void EmbeddedButton::ShowTexts() {
    const bool enabled = m_control.IsEnabled();
    m_control.SetDescription(enabled ? m_shared->setup.description : m_shared->setup.descriptionWhenDisabled);
    m_control.SetShortcutText(enabled ? m_shared->shortcutText : m_shared->shortcutTextWhenDisabled);
}

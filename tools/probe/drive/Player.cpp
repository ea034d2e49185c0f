#include "tools/probe/drive/Player.h"

#include "platform/text/CodePages.h"
#include "platform/windows/ClipboardText.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/Session.h"
#include "tools/probe/drive/Monkey.h"
#include "tools/probe/drive/RubricTree.h"
#include "tools/probe/drive/Words.h"

#include <fstream>
#include <iostream>
#include <thread>

namespace Probe::Drive {
namespace {

using Platform::FromUtf8;

constexpr int kMovesOfDrag = 10;

/// Of menus in menus, and of dialogs over dialogs.
constexpr int kDeepestNesting = 8;

// Milliseconds of the virtual clock.
constexpr int kClockStep = 50;
/// Other processes take that long only on a machine that is very busy.
constexpr int kDefaultAwait = 300'000;
constexpr int kLongestShutDown = 60'000;

/// After that, at real pace: the program may wait for another process.
constexpr int kShutDownGrace = kDefaultAwait;

void Check(bool holds, const std::string& reason) {
    if (!holds)
        throw std::runtime_error(reason);
}

HWND ActiveWindow() {
    const HWND window = GetForegroundWindow();
    Check(window, "no window is active");
    return window;
}

void ExpectClipboard(const std::wstring& wanted) {
    std::wstring text = ReadClipboardText(nullptr);
    std::erase(text, L'\r');
    Check(text.find(wanted) != text.npos, "the clipboard holds " + Quoted(text));
}

void Copy(const std::string& path) {
    std::ifstream file(path);
    Check(file.is_open(), "can't read " + path);
    const std::string text(std::istreambuf_iterator<char>(file), {});
    Check(WriteClipboardText(nullptr, FromUtf8(text)), "the clipboard is in use");
}

RECT Common(const RECT& first, const RECT& second) {
    RECT common{};
    IntersectRect(&common, &first, &second);
    return common;
}

/// Menus and popup bars, and tooltips too.
Screen PopUps(Screen screen) {
    std::erase_if(screen, [](const ShownWindow& window) { return window.hasTitleBar; });
    return screen;
}

} // namespace

void Player::Play(const Step& step) {
    m_drive.Settle();
    Act(step);
    m_drive.Settle();
}

void Player::Act(const Step& step) {
    const auto& [action, line, targets, words, numbers, keys, state, button, time] = step;
    switch (action) {
    case Action::AwaitFrame:
        return Check(RunUntil([this] { return !Frames().empty(); }, kDefaultAwait), "the main window doesn't show");
    case Action::Quit:
    case Action::QuitIfRunning: Quit();
    case Action::EndSession:
        EndSession();
        return Check(RunUntil([] { return false; }, kShutDownGrace), "the program doesn't end");
    case Action::Click: return Click(targets[0], MouseButton::Left, 1);
    case Action::DoubleClick: return Click(targets[0], MouseButton::Left, 2);
    case Action::RightClick: return Click(targets[0], MouseButton::Right, 1);
    case Action::Hover: return MoveTo(targets[0]);
    case Action::Menu: return ChooseFromMenu(targets);
    case Action::Drag: return Drag(targets[0], targets[1]);
    case Action::Wheel: return TurnWheel(targets[0], numbers[0]);
    case Action::MouseDown:
    case Action::MouseUp:
        if (!targets.empty())
            MoveTo(targets[0]);
        return SetButton(button, action == Action::MouseDown);
    case Action::Type: return Type(FromUtf8(words[0]));
    case Action::Copy: return Copy(words[0]);
    case Action::Key: return Tap(keys);
    case Action::Hold: std::ranges::for_each(keys, [this](const Key& key) { Hold(key); }); return;
    case Action::Release: std::ranges::for_each(keys, [this](const Key& key) { Release(key.code); }); return;
    case Action::Resize: return m_drive.ResizeOnScreen(ActiveWindow(), {numbers[0], numbers[1]});
    case Action::Scale: return m_drive.SetScale(numbers[0]);
    case Action::Screen: return m_drive.SetScreen({numbers[0], numbers[1]});
    case Action::Close: return m_drive.CloseWindow(ActiveWindow());
    case Action::ChooseFile: return Check(m_drive.ChooseFile(words[0]), "no file chooser is open");
    case Action::RubricTree: return OpenRubricTree(words[0], {words.begin() + 1, words.end()});
    case Action::Wait: return m_drive.Advance(numbers[0]);
    case Action::Await:
        return Check(
            RunUntil([&] { return Find(step.targets[0]).has_value(); }, numbers.empty() ? kDefaultAwait : numbers[0]),
            targets[0].spelling + " has not shown in time");
    case Action::AwaitExit:
    case Action::AwaitRestart:
        return Check(RunUntil([] { return false; }, kDefaultAwait), "the program has not ended in time");
    case Action::Date: return SetWallClock(time);
    case Action::Expect: return Expect(targets[0], state);
    case Action::ExpectNot: return Check(!Find(targets[0]), targets[0].spelling + " is visible");
    case Action::ExpectAbove: return ExpectAbove(targets[0], targets[1]);
    case Action::NotePlace: m_places[targets[0].spelling] = Require(targets[0]).rect; return;
    case Action::ExpectPlace: return ExpectPlace(targets[0]);
    case Action::ExpectCount: return ExpectCount(targets[0], numbers[0]);
    case Action::ExpectInside: return ExpectInside(targets[0], targets[1]);
    case Action::ExpectApart: return ExpectApart(targets[0], targets[1]);
    case Action::ExpectClipboard: return ExpectClipboard(FromUtf8(words[0]));
    case Action::ExpectScale: return ExpectScale(numbers[0], numbers[1]);
    case Action::Monkey: return PlayMonkey(numbers[0], numbers[1]);
    case Action::Texts: std::cout << ListTexts(m_drive.ReadWindows()) << std::flush; return;
    case Action::Picture: return SavePicture(step);
    case Action::PicturePart: return SavePicturePart(step);
    default: return;
    }
}

std::optional<Match> Player::Find(const Target& target) {
    if (target.kind != Target::Kind::Map)
        return ChooseMatch(FindMatches(m_drive.ReadWindows(), target), target);
    const std::optional<ShownPlane> map = m_drive.ReadPlane(target.point);
    if (!map || !map->place)
        return std::nullopt;
    return Find({.kind = Target::Kind::At, .point = *map->place, .ordinal = target.ordinal});
}

Match Player::Require(const Target& target) {
    const std::optional<Match> match = Find(target);
    Check(match.has_value(), target.spelling + " is not visible");
    return *match;
}

void Player::ExpectAbove(const Target& upper, const Target& lower) {
    Check(Require(upper).middle.y < Require(lower).rect.top, upper.spelling + " is not above " + lower.spelling);
}

void Player::ExpectPlace(const Target& target) {
    const auto noted = m_places.find(target.spelling);
    Check(noted != m_places.end(), "no place was noted for " + target.spelling);

    const RECT rect = Require(target).rect;
    const POINT move{rect.left - noted->second.left, rect.top - noted->second.top};
    Check(move == POINT{}, target.spelling + " has moved by " + std::to_string(move.x) + "," + std::to_string(move.y));
}

void Player::MoveTo(const Target& target) {
    m_drive.MoveMouse(Require(target).middle);
}

void Player::Click(const Target& target, MouseButton button, int times) {
    const Match match = Require(target);
    if (match.isTitle)
        return m_drive.ClickTitle(match.window);
    m_drive.MoveMouse(match.middle);
    m_drive.ForgetLastClick();
    for (int click = 0; click < times; ++click) {
        m_drive.PressButton(button);
        m_drive.ReleaseButton(button);
    }
}

void Player::ChooseFromMenu(const std::vector<Target>& path) {
    std::vector<RECT> passed;
    for (const Target& item : path) {
        const Screen menus = PopUps(m_drive.ReadWindows());
        Check(!menus.empty(), "no menu is open");
        std::vector<Match> matches = FindMatches(menus, item);
        std::erase_if(matches, [&](const Match& match) { return std::ranges::count(passed, match.rect); });
        const std::optional<Match> match = ChooseMatch(matches, item);
        Check(match.has_value(), "the menu has no " + item.spelling);
        Check(match->part.enabled, item.spelling + " is disabled");
        passed.push_back(match->rect);

        m_drive.MoveMouse(match->middle);
        const Screen hovered = PopUps(m_drive.ReadWindows());
        const bool unfolded =
            !hovered.empty() && !std::ranges::count(menus, hovered.front().handle, &ShownWindow::handle);
        if (&item == &path.back() || !unfolded)
            Click({.kind = Target::Kind::At, .point = match->middle}, MouseButton::Left, 1);
    }
}

void Player::Drag(const Target& from, const Target& to) {
    const POINT start = Require(from).middle;
    const POINT end = Require(to).middle;
    m_drive.MoveMouse(start);
    SetButton(MouseButton::Left, true);
    for (int move = 1; move <= kMovesOfDrag; ++move)
        m_drive.MoveMouse(
            {start.x + (end.x - start.x) * move / kMovesOfDrag, start.y + (end.y - start.y) * move / kMovesOfDrag});
    SetButton(MouseButton::Left, false);
}

void Player::TurnWheel(const Target& target, int notches) {
    MoveTo(target);
    const int direction = notches < 0 ? -1 : 1;
    for (; notches != 0; notches -= direction)
        m_drive.TurnWheel(direction);
}

void Player::SetButton(MouseButton button, bool down) {
    Check(m_heldButtons.contains(button) != down, down ? "the button is down already" : "the button is not down");
    if (!down) {
        m_heldButtons.erase(button);
        return m_drive.ReleaseButton(button);
    }
    m_heldButtons.insert(button);
    m_drive.ForgetLastClick();
    m_drive.PressButton(button);
}

/// The line is printed first: the step may end the program.
void Player::PlayMonkey(unsigned seed, unsigned number) {
    const std::string line = NextMonkeyStep(m_drive.ReadWindows(), m_drive.IsChoosingFile(), seed, number);
    std::cout << line << std::endl;
    Act(ParseStep(line, {.home = std::getenv("HOME")}));
}

void Player::Type(const std::wstring& text) {
    for (const wchar_t unit : text) {
        const int key = KeyThatTypes(unit);
        if (!key) {
            m_drive.TypeText({&unit, 1});
            continue;
        }
        m_drive.PressKey(key, unit < L' ' ? std::wstring() : std::wstring{unit});
        m_drive.ReleaseKey(key);
    }
}

void Player::Hold(const Key& key) {
    m_heldKeys.insert(key.code);
    if (m_heldKeys.contains(VK_CONTROL) || m_heldKeys.contains(VK_MENU))
        m_drive.PressKey(key.code);
    else
        m_drive.PressKey(key.code, m_heldKeys.contains(VK_SHIFT) ? TypedWithShift(key) : key.text);
}

void Player::Release(int key) {
    m_heldKeys.erase(key);
    m_drive.ReleaseKey(key);
}

/// What was held before stays so.
void Player::Tap(const std::vector<Key>& chord) {
    const std::set<int> held = m_heldKeys;
    for (const Key& key : chord)
        Hold(key);
    for (auto key = chord.rbegin(); key != chord.rend(); ++key)
        if (!held.contains(key->code))
            Release(key->code);
}

bool Player::RunUntil(const std::function<bool()>& done, int milliseconds) {
    auto due = std::chrono::steady_clock::now();
    for (int left = milliseconds; !done(); left -= kClockStep) {
        if (left <= 0)
            return false;
        const int step = std::min(left, kClockStep);
        due += std::chrono::milliseconds(step);
        std::this_thread::sleep_until(due);
        m_drive.Advance(step);
    }
    return true;
}

std::vector<HWND> Player::Frames() const {
    std::vector<HWND> windows = m_drive.TitledWindows();
    std::erase_if(windows, [](HWND window) {
        return GetWindow(window, GW_OWNER) || !(GetWindowLongPtrW(window, GWL_STYLE) & WS_MINIMIZEBOX);
    });
    return windows;
}

/// A null frame stands for a program that shows nothing but dialogs. The picture at its end has no title.
void Player::CloseDialogsOver(HWND frame) {
    for (int depth = 0; depth < kDeepestNesting && (!frame || (IsWindow(frame) && !IsWindowEnabled(frame))); ++depth) {
        if (m_drive.ChooseFile(""))
            continue;
        const HWND dialog = GetForegroundWindow();
        if (!std::ranges::count(m_drive.TitledWindows(), dialog) || std::ranges::count(Frames(), dialog))
            return;
        m_drive.CloseWindow(dialog);
        // A question of yes or no can't be closed.
        if (IsWindowVisible(dialog) && GetDlgItem(dialog, IDNO))
            Click({.kind = Target::Kind::Id, .id = IDNO}, MouseButton::Left, 1);
    }
}

void Player::Quit() {
    for (const MouseButton button : std::set(m_heldButtons))
        SetButton(button, false);
    for (const int key : std::set(m_heldKeys))
        Release(key);
    for (int depth = 0; depth < kDeepestNesting && m_drive.IsMouseTaken(); ++depth)
        m_drive.TapKey(VK_ESCAPE);

    // A frame may first go back to its main page, and a dialog without an owner outlast all frames.
    const auto closeFrames = [&] {
        for (const HWND frame : Frames()) {
            CloseDialogsOver(frame);
            m_drive.CloseWindow(frame);
        }
        if (Frames().empty())
            CloseDialogsOver(nullptr);
        return false;
    };
    for (int time = 0; time < kLongestShutDown; time += kClockStep) {
        closeFrames();
        m_drive.Advance(kClockStep);
    }
    RunUntil(closeFrames, kShutDownGrace);
    throw std::runtime_error("the program doesn't end");
}

void Player::Expect(const Target& target, State state) {
    Check(HasState(Require(target).part, state), target.spelling + " is not " + std::string(NameOf(state)));
}

void Player::ExpectCount(const Target& target, std::size_t count) {
    const std::size_t found = FindMatches(m_drive.ReadWindows(), target).size();
    Check(found == count, target.spelling + " is visible " + std::to_string(found) + " times");
}

void Player::ExpectInside(const Target& inner, const Target& outer) {
    const RECT rect = Require(inner).rect;
    Check(Common(rect, Require(outer).rect) == rect, inner.spelling + " is not inside " + outer.spelling);
}

void Player::ExpectApart(const Target& first, const Target& second) {
    const RECT common = Common(Require(first).rect, Require(second).rect);
    Check(IsRectEmpty(&common), first.spelling + " overlaps " + second.spelling);
}

void Player::ExpectScale(int least, int greatest) {
    const std::optional<ShownPlane> map = m_drive.ReadPlane({});
    Check(map.has_value(), "no map is visible");
    Check(map->scale >= least && map->scale <= greatest, "the scale is 1:" + std::to_string(map->scale));
}

void Player::SavePicture(const Step& step) {
    const HWND window = step.targets.empty() ? nullptr : Require(step.targets[0]).window;
    Check(window || step.targets.empty(), "no window is there");
    Save(window ? CaptureWindow(window) : CaptureScreen(), step.words[0]);
}

void Player::SavePicturePart(const Step& step) {
    const POINT start = Require(step.targets[0]).middle;
    const POINT end = Require(step.targets[1]).middle;
    Check(start.x < end.x && start.y < end.y, "the second point is not below and right of the first");
    Save(CaptureArea({start.x, start.y, end.x, end.y}), step.words[0]);
}

void Player::Save(const ScreenPicture& picture, const std::string& name) const {
    const std::filesystem::path path = m_folder / name;
    std::filesystem::create_directories(path.parent_path());
    Check(picture.SavePng(path), "can't write " + path.string());
}

} // namespace Probe::Drive

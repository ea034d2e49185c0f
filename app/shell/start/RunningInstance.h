#pragma once

#include "api/idl/Root.h"
#include "app/view/OpenFrames.h"
#include "core/file/UniqueHandle.h"
#include "platform/objects/BusServer.h"
#include "platform/windows/WindowObject.h"

#include <deque>
#include <vector>

/// What makes this process the running program for all others: its named objects, its names on the session bus, and the
/// hidden window that hears of second starts and of the session's end. The user has one such program on each display;
/// the first of them also has the API's name.
class RunningInstance final : private WindowObject {
public:
    using Words = std::vector<std::wstring>;

    /// The function gets a second start's arguments, from the message loop. That start does not wait for it. Who needs
    /// no display must have the API's name, and answers for its display too if no other program does.
    RunningInstance(std::function<void(const Words&)> onForwarded, bool needsDisplay);
    ~RunningInstance() override;

    /// Whether updates are being installed, so that the program must not run.
    static bool IsUpdateRunning();

    /// Offers the root class to other processes; answers as VeskModule::RegisterClassObjects.
    HRESULT Serve();

    /// False when another process runs here and has taken the arguments. Otherwise this one runs, and serves if it can:
    /// in place of one that hasn't answered for half a minute.
    bool Negotiate(const Words& arguments);

    /// For each turn of the loop of a program that was started as a server: false when it is to end. Without windows
    /// and clients it gives up its name, and stays a moment longer for a client that has just looked the name up.
    bool GoOnServing(bool hasWindows);

    /// Keeps a second start's arguments until ResumePostponed, after which they are forwarded once more.
    void Postpone(const Words& arguments) { m_postponed.push_back({arguments}); }
    void ResumePostponed();

    /// Made on first use, and kept so that the known cities are read only once.
    VeskCore::IVesk& GetRoot();

private:
    /// The start that has handed it over has ended, and so the program must not before it has opened the city.
    struct Line {
        Words words;
        std::shared_ptr<void> promise = OpenFrames::Instance().PromiseCity();
    };

    /// A timer ends the first and the third.
    enum class Stage { AwaitingFirstClient, Serving, Withdrawn, Over };

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    bool OnSecondStart(const Words& arguments);
    bool OnCopyData(const COPYDATASTRUCT& data);
    bool Forward(Line line);
    void RunForwarded();
    void StopAwaiting();
    void OnStageTimer();

    std::function<void(const Words&)> m_onForwarded;
    Platform::BusServer::Names m_names;
    Tesvil::unique_handle m_runningMutex;
    Tesvil::unique_handle m_informNotifierEvent;
    ComPtr<VeskCore::IVesk> m_root;
    std::deque<Line> m_forwarded;
    std::vector<Line> m_postponed;
    Stage m_stage = Stage::AwaitingFirstClient;
};

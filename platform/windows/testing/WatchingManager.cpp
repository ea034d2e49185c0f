#include "platform/windows/testing/WatchingManager.h"

#include "testing/Eventually.h"

#include <X11/XKBlib.h>
#include <X11/Xatom.h>
#include <X11/extensions/XInput2.h>
#include <X11/extensions/shape.h>
#include <stdexcept>

namespace Testing {
namespace {

::Display* Server(void* server) {
    return static_cast<::Display*>(server);
}

void SetProperty(::Display* server, ::Window window, const char* name, Atom type,
                 const std::vector<unsigned long>& values) {
    XChangeProperty(server, window, XInternAtom(server, name, False), type, 32, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(values.data()), static_cast<int>(values.size()));
}

void Claim(::Display* server, ::Window own, std::initializer_list<const char*> features) {
    const ::Window root = DefaultRootWindow(server);
    std::vector<unsigned long> atoms;
    for (const char* feature : features)
        atoms.push_back(XInternAtom(server, feature, False));
    for (const ::Window window : {root, own})
        SetProperty(server, window, "_NET_SUPPORTING_WM_CHECK", XA_WINDOW, {own});
    SetProperty(server, root, "_NET_SUPPORTED", XA_ATOM, atoms);
    XSync(server, False);
}

/// From now on they show only when the manager shows them.
void ManageWindows(::Display* server, std::initializer_list<const char*> features, const std::string& name = {}) {
    XSelectInput(server, DefaultRootWindow(server), SubstructureRedirectMask);
    const ::Window own = XCreateSimpleWindow(server, DefaultRootWindow(server), 0, 0, 1, 1, 0, 0, 0);
    XChangeProperty(server, own, XInternAtom(server, "_NET_WM_NAME", False), XInternAtom(server, "UTF8_STRING", False),
                    8, PropModeReplace, reinterpret_cast<const unsigned char*>(name.data()),
                    static_cast<int>(name.size()));
    Claim(server, own, features);
}

} // namespace

WatchingManager::WatchingManager() : m_server(XOpenDisplay(nullptr)) {
    int firstError = 0;
    if (!m_server || !XShapeQueryExtension(Server(m_server), &m_shapeEvent, &firstError))
        throw std::runtime_error("can't watch the display");
    m_shapeEvent += ShapeNotify;
}

WatchingManager::~WatchingManager() {
    XCloseDisplay(Server(m_server));
}

void WatchingManager::ClaimToBlend() const {
    ::Display* const server = Server(m_server);
    const ::Window own = XCreateSimpleWindow(server, DefaultRootWindow(server), 0, 0, 1, 1, 0, 0, 0);
    XSetSelectionOwner(server, XInternAtom(server, "_NET_WM_CM_S0", False), own, CurrentTime);
    Claim(server, own, {"_NET_WM_FRAME_DRAWN"});
}

void WatchingManager::ClaimWayland() const {
    char name[] = "xwayland";
    XIAnyHierarchyChangeInfo change{.add = {XIAddMaster, name, True, True}};
    XIChangeHierarchy(Server(m_server), &change, 1);
    XSync(Server(m_server), False);
}

void WatchingManager::ClaimToMaximise() const {
    ManageWindows(Server(m_server), {"_NET_WM_STATE_MAXIMIZED_VERT", "_NET_WM_STATE_HIDDEN", "_NET_ACTIVE_WINDOW"});
}

void WatchingManager::ClaimToTile() const {
    ManageWindows(Server(m_server), {"_NET_ACTIVE_WINDOW"}, "i3");
}

std::string WatchingManager::AwaitRequestForKeys() const {
    ::Display* const server = Server(m_server);
    const Atom request = XInternAtom(server, "_NET_ACTIVE_WINDOW", False);
    XEvent event{};
    if (!Eventually(
            [&] { return XCheckTypedEvent(server, ClientMessage, &event) && event.xclient.message_type == request; }))
        throw std::runtime_error("no window asks for the keys");
    return std::to_string(event.xclient.window);
}

bool WatchingManager::WasAskedToKeepAbove() const {
    ::Display* const server = Server(m_server);
    const Atom above = XInternAtom(server, "_NET_WM_STATE_ABOVE", False);
    bool wasAsked = false;
    for (XEvent event; XCheckTypedEvent(server, ClientMessage, &event);)
        wasAsked |= static_cast<Atom>(event.xclient.data.l[1]) == above;
    return wasAsked;
}

std::string WatchingManager::AwaitWindow() const {
    XEvent event{};
    if (!Eventually([&] { return XCheckTypedEvent(Server(m_server), MapRequest, &event); }))
        throw std::runtime_error("no window is to be shown");
    return std::to_string(event.xmaprequest.window);
}

void WatchingManager::Resize(const std::string& window, int width, int height) const {
    XMoveResizeWindow(Server(m_server), std::stoul(window), 0, 0, width, height);
    XSync(Server(m_server), False);
}

void WatchingManager::Show(const std::string& window) const {
    XMapWindow(Server(m_server), std::stoul(window));
    XSync(Server(m_server), False);
}

void WatchingManager::Hide(const std::string& window) const {
    XUnmapWindow(Server(m_server), std::stoul(window));
    XSync(Server(m_server), False);
}

void WatchingManager::CoverScreen(std::uint32_t colour) const {
    ::Display* const server = Server(m_server);
    const int screen = DefaultScreen(server);
    XMapWindow(server, XCreateSimpleWindow(server, DefaultRootWindow(server), 0, 0, DisplayWidth(server, screen),
                                           DisplayHeight(server, screen), 0, 0, colour));
    XSync(server, False);
}

void WatchingManager::SetScale(int scale) {
    ::Display* const server = Server(m_server);
    if (!m_settings) {
        m_settings = XCreateSimpleWindow(server, DefaultRootWindow(server), 0, 0, 1, 1, 0, 0, 0);
        XSetSelectionOwner(server, XInternAtom(server, "_XSETTINGS_S0", False), m_settings, CurrentTime);
    }
    const struct {
        std::uint32_t byteOrder = 0, serial = 0, count = 1;
        std::uint16_t type = 0, nameLength = sizeof name - 1;
        char name[24] = "Gdk/WindowScalingFactor";
        std::uint32_t lastChange = 0;
        std::int32_t value;
    } settings{.value = scale};
    const Atom property = XInternAtom(server, "_XSETTINGS_SETTINGS", False);
    XChangeProperty(server, m_settings, property, property, 8, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(&settings), sizeof settings);
    XSync(server, False);
}

void WatchingManager::SetWorkArea(int x, int y, int width, int height) const {
    ::Display* const server = Server(m_server);
    const ::Window root = DefaultRootWindow(server);
    Claim(server, XCreateSimpleWindow(server, root, 0, 0, 1, 1, 0, 0, 0), {"_NET_WORKAREA"});
    SetProperty(server, root, "_NET_WORKAREA", XA_CARDINAL,
                {static_cast<unsigned long>(x), static_cast<unsigned long>(y), static_cast<unsigned long>(width),
                 static_cast<unsigned long>(height)});
    XSync(server, False);
}

void WatchingManager::SwitchLayout(unsigned number) const {
    XkbLockGroup(Server(m_server), XkbUseCoreKbd, number);
    XSync(Server(m_server), False);
}

void WatchingManager::Watch(const std::string& window) const {
    const ::Window id = std::stoul(window);
    XSelectInput(Server(m_server), id, StructureNotifyMask);
    XShapeSelectInput(Server(m_server), id, ShapeNotifyMask);
    XSync(Server(m_server), False);
}

std::vector<WatchingManager::Change> WatchingManager::TakeChanges() const {
    std::vector<Change> changes;
    XSync(Server(m_server), False);
    while (XPending(Server(m_server))) {
        XEvent event;
        XNextEvent(Server(m_server), &event);
        if (event.type == ConfigureNotify)
            changes.push_back({false, event.xconfigure.height});
        else if (const auto& shape = reinterpret_cast<const XShapeEvent&>(event); event.type == m_shapeEvent)
            changes.push_back({true, shape.y + static_cast<int>(shape.height)});
    }
    return changes;
}

} // namespace Testing

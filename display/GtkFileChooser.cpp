#include "display/GtkFileChooser.h"

#include "display/Scale.h"
#include "display/X11.h"
#include "platform/windows/queue/DisplayEvents.h"

#include <clocale>
#include <filesystem>
#include <langinfo.h>
#include <string_view>

namespace Platform {
namespace {

/// Null when the system has none. Texts are Russian with the user's own, too, but dates are not. On Debian 13 the last
/// has English ones.
locale_t FindRussian() {
    for (const char* name : {"ru_RU.UTF-8", "", "C.UTF-8"})
        if (const locale_t found = newlocale(LC_ALL_MASK, name, nullptr);
            found && nl_langinfo_l(CODESET, found) == std::string_view("UTF-8"))
            return found;
    return nullptr;
}

/// GTK's own texts, which would be English. It needs no other locale than this thread's.
void SpeakRussian() {
    static const locale_t russian = FindRussian();
    if (russian)
        uselocale(russian);
}

/// GTK's patterns mind the case of letters, and files come from systems that don't.
gboolean Matches(const GtkFileFilterInfo* file, gpointer patterns) {
    g_autofree char* name = g_ascii_strdown(file->display_name, -1);
    return std::ranges::any_of(*static_cast<std::vector<std::string>*>(patterns), [&](const std::string& pattern) {
        g_autofree char* lower = g_ascii_strdown(pattern.c_str(), -1);
        return g_pattern_match_simple(lower, name);
    });
}

void AddFilter(GtkFileChooser* chooser, const FileQuestion::Filter& wanted) {
    GtkFileFilter* filter = gtk_file_filter_new();
    gtk_file_filter_set_name(filter, wanted.name.c_str());
    gtk_file_filter_add_custom(filter, GTK_FILE_FILTER_DISPLAY_NAME, Matches, new std::vector(wanted.patterns),
                               [](gpointer patterns) { delete static_cast<std::vector<std::string>*>(patterns); });
    gtk_file_chooser_add_filter(chooser, filter);
}

void Propose(GtkFileChooser* chooser, const std::filesystem::path& path, bool saving) {
    if (path.is_absolute())
        gtk_file_chooser_set_current_folder(chooser, path.parent_path().c_str());
    if (saving)
        gtk_file_chooser_set_current_name(chooser, path.filename().c_str());
}

/// Once GTK has read the folder, it would lengthen the name in the focused field to what its files' names begin with:
/// no name becomes "." where all of them are hidden.
gboolean KeepProposal(GtkWidget* dialog) {
    GtkWidget* name = gtk_window_get_focus(GTK_WINDOW(dialog));
    if (GtkEntryCompletion* completion = GTK_IS_ENTRY(name) ? gtk_entry_get_completion(GTK_ENTRY(name)) : nullptr)
        g_object_set(completion, "text-column", -1, nullptr);
    return FALSE;
}

/// GTK's usual size is larger than a small screen, whose window manager may leave the buttons below its edge.
gboolean FitOnScreen(GtkWidget* dialog) {
    GdkWindow* native = gtk_widget_get_window(dialog);
    const GdkRectangle area = ReadWorkArea(gdk_display_get_monitor_at_window(gdk_display_get_default(), native));
    GdkRectangle frame{};
    gdk_window_get_frame_extents(native, &frame);
    const int width = gdk_window_get_width(native), height = gdk_window_get_height(native);
    const int tooWide = frame.width - area.width, tooHigh = frame.height - area.height;
    if (tooWide > 0 || tooHigh > 0)
        gtk_window_resize(GTK_WINDOW(dialog), width - std::max(tooWide, 0), height - std::max(tooHigh, 0));
    return FALSE;
}

/// Without a window manager nobody else would hand it over.
gboolean AskForFocus(GtkWidget* dialog) {
    if (!RunsOnI3() || !gtk_window_get_transient_for(GTK_WINDOW(dialog)))
        gdk_window_focus(gtk_widget_get_window(dialog), GDK_CURRENT_TIME);
    return FALSE;
}

constexpr const char* kChosenPath = "vesk-chosen-path";

void OnResponse(GtkWidget* dialog, gint response) {
    if (response == GTK_RESPONSE_ACCEPT)
        g_object_set_data_full(G_OBJECT(dialog), kChosenPath, gtk_file_chooser_get_filename(GTK_FILE_CHOOSER(dialog)),
                               g_free);
    gtk_widget_destroy(dialog);
}

struct Answer {
    Display::TextReceiver receiver;
    std::optional<std::string> path;
};

/// Another program may have destroyed the dialog, too. Whoever hears of it may end the program, so GTK first does its
/// work to the end.
void OnDestroy(GtkWidget* dialog, const Display::TextReceiver* receiver) {
    auto* answer = new Answer{*receiver, std::nullopt};
    if (const auto* path = static_cast<const char*>(g_object_get_data(G_OBJECT(dialog), kChosenPath)))
        answer->path = path;
    const auto give = [](gpointer pending) -> gboolean {
        const std::unique_ptr<Answer> given(static_cast<Answer*>(pending));
        ReportCall(); // what is done with the file comes to the front
        given->receiver(given->path);
        return G_SOURCE_REMOVE;
    };
    g_idle_add(give, answer);
}

} // namespace

void ShowFileChooser(const FileQuestion& question, GtkWindow* parent, Display::TextReceiver receiver) {
    SpeakRussian();
    GtkWidget* dialog = gtk_file_chooser_dialog_new(
        question.title.c_str(), parent, question.saving ? GTK_FILE_CHOOSER_ACTION_SAVE : GTK_FILE_CHOOSER_ACTION_OPEN,
        "Отмена", GTK_RESPONSE_CANCEL, question.saving ? "Сохранить" : "Открыть", GTK_RESPONSE_ACCEPT, nullptr);
    gtk_dialog_set_default_response(GTK_DIALOG(dialog), GTK_RESPONSE_ACCEPT);
    for (const FileQuestion::Filter& filter : question.filters)
        AddFilter(GTK_FILE_CHOOSER(dialog), filter);
    Propose(GTK_FILE_CHOOSER(dialog), question.proposal, question.saving);

    gtk_window_set_destroy_with_parent(GTK_WINDOW(dialog), TRUE);
    g_signal_connect(dialog, "response", G_CALLBACK(OnResponse), nullptr);
    g_signal_connect_data(
        dialog, "destroy", G_CALLBACK(OnDestroy), new Display::TextReceiver(std::move(receiver)),
        [](gpointer pending, GClosure*) { delete static_cast<Display::TextReceiver*>(pending); }, GConnectFlags());
    if (question.saving)
        g_signal_connect(dialog, "map-event", G_CALLBACK(KeepProposal), nullptr);
    g_signal_connect(dialog, "map-event", G_CALLBACK(FitOnScreen), nullptr);
    g_signal_connect(dialog, "map-event", G_CALLBACK(AskForFocus), nullptr);
    gtk_widget_show(dialog);
}

} // namespace Platform

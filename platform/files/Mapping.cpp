#include "platform/files/Mapping.h"

#include "platform/files/FileObject.h"

#include <atomic>
#include <cerrno>
#include <csignal>
#include <mutex>
#include <sys/mman.h>
#include <sys/stat.h>

using namespace Platform;

namespace {

struct MappingObject : KernelObject {
    std::shared_ptr<FileObject> file;
    std::size_t size = 0;
};

/// Signal handlers walk the list at any moment: what is in it stays there, and serves another view later.
struct View {
    std::atomic<const char*> address = nullptr; ///< Null when free.
    std::atomic<std::size_t> size = 0;
    std::atomic<bool> readable = true;
    View* next = nullptr;
};

std::atomic<View*> views = nullptr;
struct sigaction otherBusErrors {};

template <class Predicate>
View* FindView(Predicate matches) {
    View* view = views;
    while (view && !matches(*view))
        view = view->next;
    return view;
}

View* ViewAt(const void* address) {
    return FindView([&](const View& view) { return view.address == address; });
}

bool Blank(View& view) {
    view.readable = false;
    return mmap(const_cast<char*>(view.address.load()), view.size, PROT_READ, MAP_PRIVATE | MAP_ANONYMOUS | MAP_FIXED,
                -1, 0) != MAP_FAILED;
}

void OnBusError(int, siginfo_t* info, void*) {
    const int error = errno;
    const auto* fault = static_cast<const char*>(info->si_addr);
    View* view = FindView([&](const View& each) {
        const char* begin = each.address;
        return begin && fault >= begin && fault < begin + each.size;
    });
    // The access is repeated afterwards, and so goes to whoever handled such errors before.
    if (!view || !Blank(*view))
        sigaction(SIGBUS, &otherBusErrors, nullptr);
    errno = error;
}

void HandleBusErrors() {
    struct sigaction action {};
    action.sa_sigaction = OnBusError;
    action.sa_flags = SA_SIGINFO;
    sigaction(SIGBUS, &action, &otherBusErrors);
}

void AddView(const char* address, std::size_t size) {
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    View* view = ViewAt(nullptr);
    if (!view) {
        view = new View;
        view->next = views;
        views = view;
    }
    view->size = size;
    view->readable = true;
    view->address = address;
}

std::nullptr_t Refuse(DWORD error) {
    SetLastError(error);
    return nullptr;
}

} // namespace

HANDLE CreateFileMappingW(HANDLE file, SECURITY_ATTRIBUTES*, DWORD protection, DWORD sizeHigh, DWORD sizeLow,
                          const wchar_t* name) {
    if (protection != PAGE_READONLY || sizeHigh || sizeLow || name)
        return Refuse(ERROR_NOT_SUPPORTED);
    const auto mapping = std::make_shared<MappingObject>();
    mapping->file = FromHandle<FileObject>(file);
    if (!mapping->file)
        return nullptr;
    if (!mapping->file->readable)
        return Refuse(ERROR_ACCESS_DENIED);

    struct stat status;
    if (fstat(mapping->file->descriptor.Get(), &status) != 0 || status.st_size == 0)
        return Refuse(ERROR_FILE_INVALID);
    mapping->size = status.st_size;
    return OpenHandle(mapping);
}

void* MapViewOfFile(HANDLE handle, DWORD access, DWORD offsetHigh, DWORD offsetLow, std::size_t size) {
    const auto mapping = FromHandle<MappingObject>(handle);
    if (!mapping)
        return nullptr;
    if (access != FILE_MAP_READ || offsetHigh || offsetLow || size)
        return Refuse(ERROR_NOT_SUPPORTED);

    [[maybe_unused]] static const bool handlesBusErrors = (HandleBusErrors(), true);
    const std::size_t length = mapping->size;
    void* address = mmap(nullptr, length, PROT_READ, MAP_SHARED, mapping->file->descriptor.Get(), 0);
    if (address == MAP_FAILED) {
        FailWithErrno();
        return nullptr;
    }
    AddView(static_cast<const char*>(address), length);
    return address;
}

BOOL UnmapViewOfFile(const void* address) {
    View* view = address ? ViewAt(address) : nullptr;
    if (!view)
        return Fail(ERROR_INVALID_ADDRESS);
    // Free first: the range may be another view's as soon as it is unmapped.
    const std::size_t size = view->size;
    view->address = nullptr;
    return munmap(const_cast<void*>(address), size) == 0 || FailWithErrno();
}

std::size_t Platform::SizeOfView(const void* address) {
    const View* view = ViewAt(address);
    return view ? view->size.load() : 0;
}

bool Platform::IsViewReadable(const void* address) {
    const View* view = ViewAt(address);
    return view && view->readable;
}

void Platform::BlankView(const void* address) {
    if (View* view = ViewAt(address))
        Blank(*view);
}

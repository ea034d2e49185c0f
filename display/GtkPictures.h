#pragma once

#include <memory>

using GdkPixbuf = struct _GdkPixbuf;

namespace Platform {

struct IconPicture;

/// A copy in GTK's form; null for null.
std::shared_ptr<GdkPixbuf> ToPixbuf(const IconPicture* picture);

} // namespace Platform

#pragma once

#include <string>

enum class ProductAddress { Site, DevelopersMail, UpdateSite, PluginsSite, ReviewsSite, RedirectHost };

/// Without "http://" or "mailto:". Each is a value of the user's common settings, and has a default, that of the
/// plug-ins from the publisher: "SiteAddress", "DevelopersMail", "UpdateSiteAddress", "PluginsSiteAddress",
/// "ReviewsSiteAddress" (which ends in a slash), "RedirectHost".
std::wstring GetProductAddress(ProductAddress address);

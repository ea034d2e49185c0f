#pragma once

#include <string>

enum class ProductAddress { Site, DevelopersMail, UpdateSite, PluginsSite, ReviewsSite, RedirectHost };

/// Without "http://" or "mailto:". Each is a value of the user's common settings, and has a built-in default:
/// "SiteAddress", "DevelopersMail", "UpdateSiteAddress", "PluginsSiteAddress", "ReviewsSiteAddress" (which ends in a
/// slash), "RedirectHost".
std::wstring GetProductAddress(ProductAddress address);

#pragma once

#include <string>

enum class ProductAddress { Site, DevelopersMail, UpdateSite, PluginsSite };

/// Without "http://" or "mailto:". Each is a value of the user's common settings, and has a built-in default:
/// "SiteAddress", "DevelopersMail", "UpdateSiteAddress", "PluginsSiteAddress".
std::wstring GetProductAddress(ProductAddress address);

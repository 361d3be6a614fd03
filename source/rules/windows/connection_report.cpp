/*
 * Joins a test's result into lines of text, dropping the certificate and detail lines when they
 * are empty.
 */
#include "rules/windows/connection_report.h"

#include "networkconfig/settings.h"

namespace halvo {

std::string ConnectionReport(const quern::ConnectionTestResult& result) {
  std::string report = result.message + "\n\nProxy: ";
  report += result.proxy.empty() ? "direct" : quern::WithoutCredentials(result.proxy);
  // A source of "none" counts as no source, so no brackets follow the proxy.
  if (!result.proxy_source.empty() && result.proxy_source != "none")
    report += " (" + result.proxy_source + ")";
  if (!result.company_certificate.empty()) report += "\nCompany certificate: " + result.company_certificate;
  if (!result.detail.empty()) report += "\n" + result.detail;
  return report;
}

}  // namespace halvo

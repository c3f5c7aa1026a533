/*
 * Writes a text report about the phone from two templates, and starts the store's rating card and
 * a mail. GetDeviceInfo hands the templates to Fill, which copies them line by line and puts the
 * answers of DeviceQuery behind their labels; the package names and the notification channels need
 * a limit or a condition, so GetDeviceInfo adds those itself. OpenReview does not wait for its
 * coroutine, whose result goes out as a global event.
 */
#include "platform/PlatformManager.h"

#include "engine/core/Application.h"
#include "engine/net/Http.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "ids/GlobalEvent.h"
#include "platform/ReviewService.h"

#include <algorithm>
#include <ranges>

namespace Tolvar {
namespace {

// A line that ends with "~" gets what the phone answers; one with "*" a line for each entry, or a list within a line.
constexpr std::string_view Report = R"(ANDROID_ID? : ~
----------- TELEPHONY------------
Telephony device id? : ~
Sim state? : ~
Sim serial number? : ~
Network country ISO? : ~
Cell info : *
Call state : ~
Data activity : ~
Data Network Type : ~
Data State : ~
Device Id : ~
Device Software Version : ~
Forbidden PLMNs : ~
Group Id Level 1 : ~
IMEI : ~
Line 1 Number : ~
MEID : ~
MMS user agent profile URL : ~
MMS user agent : ~
NAI : ~
Network Operator : ~
Network Operator Name : ~
Network Specifier : ~
Network Type : ~
Phone Count : ~
Phone Type : ~
Service State : ~
Signal Strength : ~
Sim Carrier Id : ~
Sim Carrier Id Name : ~
Sim Country Iso : ~
Sim Operator : ~
Sim Operator Name : ~
Sim Serial Number : ~
Subscriber Id : ~
Visual Voicemail Package Name : ~
Voice Mail Alpha Tag : ~
Voice Mail Number : ~
Voice Network Type : ~
Has Carrier Privileges? : ~
Has Icc Card? : ~
Is Concurrent Voice And Data Supported? : ~
Is Data Enabled? : ~
Is Hearing Aid Compatibility Supported? : ~
Is Network Roaming? : ~
Is Sms Capable? : ~
Is Tty Mode Supported? : ~
Is Voice Capable? : ~
Is World Phone? : ~
----------- NETWORK------------
Internet connected? : ~
Wifi enabled? : ~
Wifi connected? : ~
Wifi signal level? : ~
Wifi info? : ~
Mobile connected? : ~
----------- Build class------------
DEVICE : ~
MODEL : ~
PRODUCT : ~
MANUFACTURER : ~
-----------Build.VERSION class------------
BASE_OS : ~
CODENAME : ~
INCREMENTAL : ~
PREVIEW_SDK_INT : ~
RELEASE : ~
SDK_INT : ~
SECURITY_PATCH : ~
---------------------------
Has mail app? : ~
Has sms app? : ~
Has maps app? : ~
Has calendar app? : ~
Can show alarms? : ~
Can set alarms? : ~
Can set timer? : ~
Has timer app? : ~
---------------------------
Has vibrator? : ~
Vibration effects supported?? : ~
Has amplitude control? : ~
Has flashlight? : ~
GPS enabled? : ~
Package? : ~
-------------ENVIRONMENT DIRS-------------
Alarms dir? : ~
DCIM dir? : ~
Documents dir? : ~
Downloads dir? : ~
Movies dir? : ~
Music dir? : ~
Notifications dir? : ~
Pictures dir? : ~
Podcasts dir? : ~
Ringtones dir? : ~
-------------OTHER DIRS-------------
External cache dir? : ~
Cache dir? : ~
Code cache dir? : ~
Data dir? : ~
Obb dir? : ~

-------------ENVIRONMENT OTHER-------------
Data dir? : ~
Root dir? : ~
Download/Cache dir? : ~
External storage dir? : ~
External storage state? : ~
External storage removable? : ~
External storage emulated? : ~
Alarms full path? : ~

------------- Context-------------
Files dir? : ~

-------------BATTERY INFO-------------
Current battery capacity (%) : ~
Current battery health : ~
Current battery charge level : ~
Maximum battery charge level : ~
Current battery status : ~
Battery technology : ~
Current battery temperature (C) : ~
Current battery voltage (mV) : ~
Current battery charge counter (μA-h) : ~
Average battery current (μA) : ~
Current battery current (μA) : ~
Remaining energy (nW-h) : ~
Small icon ID : ~
Phone plugged state : ~
Battery charge level (%) : ~
Charge time remaining (ms) : ~
Is battery low? : ~
Is battery present? : ~

-------------Permissions-------------
Has location permission? ~
Has read contacts permission? ~
Has access network state permission? ~

-------------Location-------------
Last known location: ~
Has GPS?: ~

-------------Camera-------------
Has camera? ~
Has autofocus? ~
Has flashlight? ~
Has frontal camera? ~

-------------Installed Apps-------------
)";
// The form begins with two newlines: the first ends the line of package names before it, the
// second leaves a blank one.
constexpr std::string_view Notifications = R"(

------------- NOTIFICATION INFO -------------
App opened from notification? ~
Notification channels supported? ~
Is Notification Policy Access Granted?: ~
Notifications enabled? ~
Current Interruption Filter: ~
)";

/// "Sim state? : " without what only separates it from its value.
std::string_view NameOf(std::string_view pLabel) {
    // Only trailing separators go, so "Current battery capacity (%) : " keeps its bracket. If
    // nothing else is there, npos + 1 wraps to 0 and the name is empty.
    const size_t last = pLabel.find_last_not_of(" :?");
    return pLabel.substr(0, last + 1);
}

// Appends pForm to pReport with the answers filled in. The form's last newline is cut off before
// the split, as it would yield one more empty part and so a blank line at the end; each part then
// gets a newline of its own.
void Fill(std::string& pReport, std::string_view pForm) {
    DeviceQuery& phone = DeviceQuery::Get();
    std::string_view section;
    std::string simState;
    for (const auto part : std::views::split(pForm.substr(0, pForm.size() - 1), '\n')) {
        const std::string_view line(part.begin(), part.end());
        const std::string_view label = line.substr(0, line.empty() ? 0 : line.size() - 1);
        // A title sets the section for the questions below it: "----------- TELEPHONY------------"
        // gives "TELEPHONY". A line of nothing but dashes makes it empty again: title is then the
        // line's size, which substr accepts as a start where npos would throw.
        if (line.starts_with("--")) {
            const size_t title = std::min(line.find_first_not_of("- "), line.size());
            section = line.substr(title, line.find_last_not_of("- ") + 1 - title);
        }
        if (line.ends_with('~')) {
            const std::string_view name = NameOf(label);
            // The whole line is left out, newline included, unless the phone answered "Ready" to
            // "Sim state", which therefore has to stand earlier in the same form. Case counts: the
            // later "Sim Serial Number" is another label.
            if (name == "Sim serial number" && simState != "Ready") {
                continue;
            }
            const std::string answer = phone.Ask(section, name);
            simState = name == "Sim state" ? answer : simState;
            // The label is copied with its separators, so an answer of 80 reads "Wifi signal
            // level? : 80/100".
            pReport.append(label).append(answer).append(name == "Wifi signal level" ? "/100" : "");
        } else if (line.ends_with('*')) {
            pReport.append(label);
            for (const std::string& entry : phone.List(NameOf(label))) {
                pReport.append("\n").append(entry);
            }
        } else {
            pReport.append(line);
        }
        pReport += '\n';
    }
}

// Asks for the flow, then launches it, and publishes one result at whichever step it ends: -1 when
// the request failed, -2 when the store offers no card, -3 when the launch failed. 0 says only
// that the launch brought no error, not that the player has rated.
Engine::Task<> Review() {
    const auto tell = [](int pResult, const std::string& pError = "") {
        ZelFramework::Core::ZelDriver::GlobalEventSvc->Publish(ZelFramework::GlobalEvent::Global_StoreReview, pResult,
                                                               pError);
    };
    const ReviewService::Flow flow = co_await ReviewService::Get().RequestReviewFlow();
    if (!flow.Error.empty()) {
        co_return tell(-1, flow.Error);
    }
    if (!flow.IsOffered) {
        co_return tell(-2);
    }
    const std::string error = co_await ReviewService::Get().LaunchReviewFlow();
    tell(error.empty() ? 0 : -3, error);
}

}  // namespace

void AndroidPlatform::OpenReview() {
    Engine::Forget(Review());
}

void AndroidPlatform::SendMail(const std::string& pEmail, const std::string& pTitle, const std::string& pContent) {
    // Each part is escaped before the link is put together, so that only the ? and & written here
    // separate fields; a bare title like "Bugs & ideas" would end at its ampersand.
    const auto escape = &Engine::Http::Escape;
    Engine::Application::Get().OpenUrl("mailto:" + escape(pEmail) + "?subject=" + escape(pTitle) +
                                       "&body=" + escape(pContent));
}

std::string AndroidPlatform::GetDeviceInfo() {
    DeviceQuery& phone = DeviceQuery::Get();
    std::string report;
    Fill(report, Report);
    const std::vector<std::string> packages = phone.List("Installed Apps");
    // An empty name adds nothing but counts among the ten. Of 12 packages the first ten are looked
    // at.
    for (size_t i = 0; i < std::min<size_t>(packages.size(), 10); ++i) {
        report += packages[i].empty() ? "" : packages[i] + ", ";
    }
    Fill(report, Notifications);
    // Section and label are spelled as Fill gets them from the form, so this repeats a question
    // asked there. Anything but exactly "True" ends the report here.
    if (phone.Ask("NOTIFICATION INFO", "Notification channels supported") == "True") {
        report += "Current Importance: " + phone.Ask("NOTIFICATION INFO", "Current Importance");
        for (const char* list : {"Notification channels", "Notification channel groups"}) {
            report += std::string("\n\n") + list + ": \n";
            for (const std::string& entry : phone.List(list)) {
                report += "\n\n" + entry + ", ";
            }
        }
    }
    return report;
}

}  // namespace Tolvar

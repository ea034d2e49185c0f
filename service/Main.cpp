#include "service/CVeskInstallServiceModule.h"

#include <sys/stat.h>

int main(int argc, char** argv) {
    umask(022); // buses must find the files that register it
    return CVeskInstallServiceModule::Instance().Main({argv + 1, argv + argc});
}

# Writes the short name of the commit that is checked out into FILE, which stays untouched when it says so already.
execute_process(COMMAND git rev-parse --short HEAD WORKING_DIRECTORY ${SOURCE} OUTPUT_VARIABLE commit
                OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
file(CONFIGURE OUTPUT ${FILE} CONTENT "#define BUILD_COMMIT \"${commit}\"\n")

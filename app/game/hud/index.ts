/** What is read in flight. Importing this registers its modules, one a line. */
import "./toasts";

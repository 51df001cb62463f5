/** Account, cloud record and lease. Importing this registers its modules, one a line. */
import "./account";
import "./first-visit";

/** The balance: how hard each sector is, how strong the ship, and what strength costs. */
import "./ship-strength";
import "./sector-strength";
import "./balance-service";

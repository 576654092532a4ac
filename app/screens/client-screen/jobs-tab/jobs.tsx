import { NoData } from "../../../components/no-data"

/** The jobs are still to come. */
export const Jobs = () => <NoData />

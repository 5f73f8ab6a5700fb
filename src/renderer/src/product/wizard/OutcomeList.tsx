import styles from "./OutcomeList.module.css";

/** What a wizard brings about, in order. */
export function OutcomeList({
  outcomes,
}: {
  outcomes: readonly (readonly [name: string, desc: string])[];
}) {
  return (
    <ol className={styles.outcomes}>
      {outcomes.map(([name, desc]) => (
        <li key={name}>
          <b>{name}</b>
          <p>{desc}</p>
        </li>
      ))}
    </ol>
  );
}

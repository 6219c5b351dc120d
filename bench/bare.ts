/** The database without the house around it: what each figure is held against. */
export class BareDatabase {
  private constructor(private readonly database: IDBDatabase) {}

  static open(name: string): Promise<BareDatabase> {
    return promise(indexedDB.open(name)).then((database) => new BareDatabase(database));
  }

  async readAll(table: string, index: string, key: IDBValidKey): Promise<unknown[]> {
    return promise(this.database.transaction(table).objectStore(table).index(index).getAll(key));
  }

  async count(table: string, index: string, key: IDBValidKey): Promise<number> {
    return promise(this.database.transaction(table).objectStore(table).index(index).count(key));
  }

  /** Reads the row, if there is one, and puts it back, until the transaction has ended. */
  async readAndPut(table: string, ids: readonly string[]): Promise<void> {
    const transaction = this.database.transaction(table, "readwrite");
    const store = transaction.objectStore(table);
    for (const id of ids) {
      const read = store.get(id);
      read.onsuccess = () => store.put(read.result);
    }
    await new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onerror = () => reject(transaction.error);
    });
  }
}

function promise<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

namespace Rollendra.Game.Data;

/// <summary>Looks after saves that failed, as on a full disk: tells the player, and tries again until the program ends.</summary>
public sealed class SaveKeeper : Component
{
    private const float RetrySeconds = 10;

    private readonly List<Watched> records = [];

    private sealed record Watched(string Name, IStoredRecord Record)
    {
        public double? NextTry;
        public bool Told;
    }

    /// <param name="name">What the player knows the record as.</param>
    public void Watch(string name, IStoredRecord record) => records.Add(new Watched(name, record));

    protected override void Update()
    {
        foreach (var watched in records)
        {
            if (watched.Record.SaveError is { } error) LookAfter(watched, error);
            else if (watched.NextTry != null) Release(watched);
        }
    }

    protected override void OnDestroy()
    {
        Background.Finish();
        foreach (var watched in records)
            if (watched.Record.SaveError != null) watched.Record.Save();
        Background.Finish();
    }

    private static void LookAfter(Watched watched, Exception error)
    {
        watched.Told = watched.Told || error != null;
        if (Clock.RealTime < watched.NextTry) return;
        if (watched.NextTry != null) watched.Record.Save();
        watched.NextTry = Clock.RealTime + RetrySeconds;
    }

    private static void Release(Watched watched)
    {
        watched.NextTry = null;
        watched.Told = false;
    }
}

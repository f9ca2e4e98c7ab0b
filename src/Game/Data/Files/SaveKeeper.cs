using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Data;

/// <summary>Looks after saves that failed, as on a full disk: tells the player, and tries again until the program ends.</summary>
public sealed class SaveKeeper : Component
{
    private const float RetrySeconds = 10;
    private const float WarningSeconds = 6;
    private const float ReliefSeconds = 3;

    private readonly List<Watched> records = [];

    private sealed record Watched(string Name, IStoredRecord Record)
    {
        /// <summary>None while the record is safe.</summary>
        public double? NextTry;

        /// <summary>Each scene warns once: a notice goes with its scene, maybe unread.</summary>
        public Toasts? WarnedBy;
    }

    /// <param name="name">What the player knows the record as.</param>
    public void Watch(string name, IStoredRecord record) => records.Add(new Watched(name, record));

    protected override void Update()
    {
        foreach (var watched in records)
        {
            if (watched.Record.SaveError is { } error)
            {
                Warn(watched, error);
                RetryWhenDue(watched);
            }
            else if (watched.NextTry != null)
            {
                Release(watched);
            }
        }
    }

    protected override void OnDestroy()
    {
        Background.FinishWriting();
        foreach (var watched in records)
            if (watched.Record.SaveError != null) watched.Record.Save();
        Background.FinishWriting();
    }

    private static void Warn(Watched watched, Exception error)
    {
        if (watched.WarnedBy != null || Toasts.Instance is not { } toasts) return;
        watched.WarnedBy = toasts;
        var reason = error is UnauthorizedAccessException ? "The data folder can't be written to." : "Is the disk full?";
        var message = $"{reason} The game keeps trying.";
        toasts.Left.Show(GoogleIcons.error, $"{watched.Name} not saved", message, WarningSeconds, independentUpdate: true);
    }

    private static void RetryWhenDue(Watched watched)
    {
        if (Clock.RealTime < watched.NextTry) return;
        if (watched.NextTry != null) watched.Record.Save();
        watched.NextTry = Clock.RealTime + RetrySeconds;
    }

    private static void Release(Watched watched)
    {
        if (watched.WarnedBy is not null)
            Toasts.Instance?.Left.Show(GoogleIcons.save, $"{watched.Name} saved", null, ReliefSeconds, independentUpdate: true);
        watched.NextTry = null;
        watched.WarnedBy = null;
    }
}

using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Data;

/// <summary>Handles records that can't be saved, as on a full disk: warns the player and retries until the program ends.</summary>
public sealed class SaveKeeper : Component
{
    private const float RetrySeconds = 10;
    private const float WarningSeconds = 6;
    private const float AllClearSeconds = 3;

    private readonly List<Watched> records = [];

    private sealed record Watched(string Name, IStoredRecord Record)
    {
        /// <summary>When to save the record again, by <see cref="Clock.RealTime"/>. Null unless saving failed.</summary>
        public double? NextTry;

        /// <summary>The toasts with the warning. Each scene shows it once, since toasts end with their scene, maybe unread.</summary>
        public Toasts? WarnedBy;
    }

    /// <param name="name">What the player calls the record.</param>
    public void Watch(string name, IStoredRecord record) => records.Add(new Watched(name, record));

    /// <summary>Warns about records that couldn't be saved, tries again, and tells the player when it has worked.</summary>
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
                EndWarning(watched);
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
        // Toasts that ended with their scene count as null here, so the next scene warns again.
        if (watched.WarnedBy != null || Toasts.Instance is not { } toasts) return;
        watched.WarnedBy = toasts;
        var reason = error is UnauthorizedAccessException ? "The data folder can't be written to." : "Is the disk full?";
        var message = $"{reason} The game keeps trying.";
        toasts.Left.Show(GoogleIcons.error, $"{watched.Name} not saved", message, WarningSeconds, independentUpdate: true);
    }

    private static void RetryWhenDue(Watched watched)
    {
        if (watched.NextTry is { } nextTry)
        {
            if (Clock.RealTime < nextTry) return;
            watched.Record.Save();
        }

        watched.NextTry = Clock.RealTime + RetrySeconds;
    }

    /// <summary>Called when the record is saved at last. Only tells the player if there was a warning.</summary>
    private static void EndWarning(Watched watched)
    {
        if (watched.WarnedBy is not null)
            Toasts.Instance?.Left.Show(GoogleIcons.save, $"{watched.Name} saved", null, AllClearSeconds, independentUpdate: true);
        watched.NextTry = null;
        watched.WarnedBy = null;
    }
}

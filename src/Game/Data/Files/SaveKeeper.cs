using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Data;

/// <summary>Detects failed saves, for example on a full disk. Warns the player, and retries until the save succeeds.</summary>
public sealed class SaveKeeper : Component
{
    private const float RetrySeconds = 10;
    private const float WarningSeconds = 6;
    private const float AllClearSeconds = 3;

    private readonly List<Watched> records = [];

    private sealed record Watched(string Name, IStoredRecord Record)
    {
        /// <summary>The <see cref="Clock.RealTime"/> of the next retry. Null if the last save succeeded.</summary>
        public double? NextTry;

        /// <summary>The <see cref="Toasts"/> that showed the warning. Each scene has its own, and repeats the warning.</summary>
        public Toasts? WarningToasts;
    }

    /// <param name="name">Name of the record in messages to the player, such as "progress".</param>
    public void Watch(string name, IStoredRecord record) => records.Add(new Watched(name, record));

    /// <summary>Warns about failed saves and retries them. Tells the player when a later save has succeeded.</summary>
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
        // If the scene has changed, the old toasts are destroyed and therefore equal to null. The warning is then shown again.
        if (watched.WarningToasts != null || Toasts.Instance is not { } toasts) return;
        watched.WarningToasts = toasts;
        var reason = error is UnauthorizedAccessException ? "The data folder can't be written to." : "Is the disk full?";
        var message = $"{reason} The game keeps trying.";
        toasts.Left.Show(GoogleIcons.error, $"{watched.Name} not saved", message, WarningSeconds, independentUpdate: true);
    }

    /// <summary>Retries the save every <see cref="RetrySeconds"/>. The first call after a failure only schedules the first retry.</summary>
    private static void RetryWhenDue(Watched watched)
    {
        if (watched.NextTry is { } nextTry)
        {
            if (Clock.RealTime < nextTry) return;
            watched.Record.Save();
        }

        // The result isn't known yet if the file is written in the background. EndWarning resets the time after a successful save.
        watched.NextTry = Clock.RealTime + RetrySeconds;
    }

    /// <summary>Called when a save has succeeded after a failed one. Tells the player if there was a warning.</summary>
    private static void EndWarning(Watched watched)
    {
        if (watched.WarningToasts is not null)
            Toasts.Instance?.Left.Show(GoogleIcons.save, $"{watched.Name} saved", null, AllClearSeconds, independentUpdate: true);
        watched.NextTry = null;
        watched.WarningToasts = null;
    }
}

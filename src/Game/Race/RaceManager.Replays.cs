namespace Rollendra.Game.Race;

public sealed partial class RaceManager
{
    /// <summary>Starts to record the race. Also starts the selected ghost, if any.</summary>
    private void StartRecording()
    {
        recordReplaySystem.StartRecording();
        if (Settings.ReplaySettings is not { Type: ReplaySettingsType.Ghost, FileName: var ghost }) return;

        try
        {
            recordReplaySystem.StartReplay(ghost, isGhost: true);
        }
        catch (ArgumentException error)
        {
            EngineLog.Warning($"The race runs without its ghost [{ghost}]. {error.Message}");
        }
    }
}

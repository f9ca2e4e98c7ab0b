namespace Rollendra.Game.Input;

/// <summary>How often the editor makes backups of the open level.</summary>
public sealed class BackupSettings
{
    public bool AutoSave = true;
    public float AutoSaveMinutes = 5;

    /// <summary>How many backups are kept.</summary>
    public int Revisions = 20;
}

using Rollendra.Engine.Input;

namespace Rollendra.Game.Input;

/// <summary>What the level editor remembers.</summary>
public sealed class BuilderSettings
{
    /// <summary>Which tabs of the editor's menu are open.</summary>
    public bool[] MenuTabs = [true, true, false, false];
    public bool CameraOrtho;
    public LayoutSettings LayoutSettings = new();
    public SnapSettings SnapSettings = new();
    public BackupSettings Backup = new();

    /// <summary>By block id; a block without an entry goes by its own mark.</summary>
    public Dictionary<string, bool> Favorite = [];
    public Dictionary<string, bool> Hidden = [];
    public MaterialPreviewRenderType MaterialPreviewRenderType = MaterialPreviewRenderType.Sphere;
    public List<BindAction> Bindings = BindAction.Defaults;
    public bool SearchEnabled = true;
    public bool MultiselectCategories;
    public int? GridCellSize;
    public bool? ShowOutline;
    public bool? ShowText;

    /// <summary>Which blocks the palette shows.</summary>
    public List<PrefabState> VisibleStates = [PrefabState.Favorite, PrefabState.Normal];
}

/// <summary>Steps to which edited blocks snap; the rotation's in degrees.</summary>
public sealed class SnapSettings
{
    public float Position = 0.5f;
    public float Rotation = 45;
    public float Scale = 0.5f;
}

public sealed class BackupSettings
{
    public bool AutoSave = true;
    public float AutoSaveMinutes = 5;

    /// <summary>How many backups are kept.</summary>
    public int Revisions = 20;
}

public enum MaterialPreviewRenderType { Sphere, Quad, Cube }

public enum PrefabState { Favorite, Normal, Hidden }

/// <summary>A key of the editor and what it does.</summary>
public sealed class BindAction
{
    public string action = "";
    public KeyCode code;
    public KeyModifiers modifiers;

    public static List<BindAction> Defaults =>
    [
        Key("translationGizmo", KeyCode.W),
        Key("rotationGizmo", KeyCode.E),
        Key("scaleGizmo", KeyCode.Q),
        Key("volumeGizmo", KeyCode.R),
        Key("duplicateBlock", KeyCode.D),
        Key("focusCamera", KeyCode.F),
        Key("deleteBlock", KeyCode.Delete),
        Camera("alignCameraRight", KeyCode.Digit1),
        Camera("alignCameraTop", KeyCode.Digit2),
        Camera("alignCameraBack", KeyCode.Digit3),
        Camera("alignCameraFront", KeyCode.Digit4),
        Camera("alignCameraLeft", KeyCode.Digit5),
        Camera("alignCameraBottom", KeyCode.Digit6),
    ];

    private static BindAction Key(string action, KeyCode code) => new() { action = action, code = code };

    private static BindAction Camera(string action, KeyCode code) =>
        new() { action = action, code = code, modifiers = KeyModifiers.Shift | KeyModifiers.Control };
}

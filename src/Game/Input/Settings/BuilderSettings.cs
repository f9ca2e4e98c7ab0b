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

    /// <summary>
    /// Which blocks of the palette are favourites, by a key that stays the same after a restart, unlike some block ids. Blocks without an
    /// entry use the default of their definition.
    /// </summary>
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

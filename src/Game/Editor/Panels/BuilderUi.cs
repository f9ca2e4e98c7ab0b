using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Inspector;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>The user interface of the level editor: creates the toolbar and the panels, and connects them with the editor.</summary>
public sealed class BuilderUi : SceneSingleton<BuilderUi>, IView
{
    private const float ToastSeconds = 3;

    public HierarchyView hierarchy = null!;
    public LayoutManager layout = null!;

    /// <summary>The editor's options page. Set by the scene.</summary>
    public INavLink settings = null!;

    private EditorToolbar toolbar = null!;
    private ErrorConsole errorConsole = null!;
    private BuilderManager builder = null!;

    /// <summary>Runs an action. If it throws, shows the error in the editor's error console.</summary>
    public static void LogError(Action action)
    {
        try
        {
            action();
        }
        catch (Exception error)
        {
            var message = string.Join(" | ", error.GetAllMessages());
            Instance?.LogToConsole(new Log { Severity = Log.SeverityType.Error, Message = message, Exception = error.StackTrace });
            EngineLog.Exception(error);
        }
    }

    /// <summary>Starts a test race in the open level.</summary>
    /// <param name="startPosition">Where the marble starts. If null, uses the level's normal start.</param>
    public static void PlayeLevel(Vector3? startPosition = null)
    {
        var session = LevelSession.Settings;
        EditorBookmark.Remember(BuilderManager.Instance);
        LevelLoader.Instance.LoadLevel(
            new GameplaySettings(session.Campaign!, session.Level!, [Player.Defaults[0]], startPosition: startPosition));
    }

    public void LogToConsole(Log log) => errorConsole.AppendLog(log);

    /// <summary>Shows a dialog in which the user can choose a level or group to open.</summary>
    /// <param name="force">If set, the dialog can't be cancelled: the user has to choose a level or exit the editor.</param>
    public void ShowAvailableLevels(bool force)
    {
        var picker = View<LevelPicker>();
        picker.Setup(builder.DataLayer.LevelManager);

        var dialog = DialogUiManager.Instance.EmptyBuilderDialog(GoogleIcons.menu, "menu", picker.Transform, width: 800);
        var exit = dialog.Add(EditorToolbar.MakeLoneExit());
        RequireChoice(force);
        picker.OnCancel += dialog.Close;
        picker.OnOpen += (_, level, section) =>
        {
            // Closing() wraps an action in another one, which closes the dialog first, or does nothing if it's already closed.
            var closeAndLoad = dialog.Closing(() => builder.WarnSave(() => builder.Load(level, section)));
            closeAndLoad();
        };
        picker.OnDeleted += () =>
        {
            if (builder.Level is { } open && builder.DataLayer.LevelManager.Find(open) is null) builder.Unload();
            RequireChoice(builder.Level is null);
        };
        dialog.OnBackgroundClicked += () =>
        {
            if (picker.Cancelable) dialog.Close();
        };

        void RequireChoice(bool isRequired)
        {
            picker.Cancelable = !isRequired;
            exit.SceneObject.Active = isRequired;
        }
    }

    void IView.Build()
    {
        this.OnLayer(UiLayer.Race).Holds(
            layout = View<LayoutManager>().Fill(top: EditorToolbar.Height),
            toolbar = View<EditorToolbar>());
        layout.main.Holds(
            View<CameraUi>().At(Corner.TopRight, Space.Small, Space.Small, 0, 0).FittingContent(),
            errorConsole = View<ErrorConsole>().Fill(Space.Small, Space.Small, Space.Small, Space.Small));
        layout.hierarchy.Holds(hierarchy = View<HierarchyView>());
        layout.prefabs.Holds(View<PrefabsUi>());
        layout.inspector.Holds(View<InspectorUi>());
        errorConsole.Connect(toolbar.Errors, errorCount: new ErrorConsoleButton(toolbar.Errors));
        errorConsole.Visible = true;
    }

    protected override void OnSingletonAwake()
    {
        // There is no music in the editor.
        SoundManager.Instance?.ChangeTheme(null, useDefault: false);
        builder = BuilderManager.Instance;
        builder.OnMessage += static (icon, title, message) => Toasts.Instance.Left.Show(icon, title, message, ToastSeconds);
        builder.tools.Camera.Area = layout.main;
        builder.OnHierarchyGanged += root => hierarchy.Root = root;
        builder.SelectedPrefab.BindProperty(hierarchy);
        hierarchy.OnCreateContainer += builder.CreateContainer;

        // When another level is opened, clear the errors of the old one before the new one logs its own.
        string? lastLevelPath = null;
        builder.OnClosed += () =>
        {
            if (builder.Level?.Path != lastLevelPath) errorConsole.Clear();
            lastLevelPath = builder.Level?.Path;
        };

        // Subscribe until this object is destroyed, not just while it's enabled: backups may also fail while the options page is open.
        foreach (var log in new[] { builder.Logger, builder.DataLayer.Logger })
        {
            log.OnLog += LogToConsole;
            Destroyed += _ => log.OnLog -= LogToConsole;
        }
    }

    protected override void OnEnable() => EnableEditing(true);

    protected override void OnDisable() => EnableEditing(false);

    protected override void Start()
    {
        LevelLoader.Instance.EndLoadingTransition(animate: true);
        if (LevelSession.Settings.Level is { Writable: true } level) builder.Load(level, LevelBlockSource.RootId);
        else ShowAvailableLevels(force: true);
        EditorBookmark.RestoreRemembered(builder);
    }

    /// <summary>Enables the editing tools or, while the options page is open, keyboard navigation instead.</summary>
    private void EnableEditing(bool isEnabled)
    {
        UiNavManager.Disabled = isEnabled;
        if (builder.tools is { IsAlive: true } tools) tools.Enabled = isEnabled;
    }
}

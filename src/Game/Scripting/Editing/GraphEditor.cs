using System.Diagnostics.CodeAnalysis;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scripting;

/// <summary>The screen in which the scripts of one folder are opened, made, saved and deleted.</summary>
public sealed class GraphEditor : Component, IView
{
    private const string Ending = ".json";

    /// <summary>The folder and script that the editor was last asked to open; null if it was opened without any.</summary>
    public static GraphEditorContext? GraphEditorContext;

    private ScriptToolbar toolbar = null!;
    private UndoRedoSnapshots undoRedoSnapshots = null!;
    private GraphEditorUi graphEditorUi = null!;
    private ScriptGraphEditor? scriptEditor;
    private string currentDirectoryPath = "";
    private string? currentScriptName;

    /// <summary>The nodes as they were last opened or saved.</summary>
    private string? original;

    static GraphEditor() => Application.Ended += static () => GraphEditorContext = null;

    private static DialogUiManager Dialogs => DialogUiManager.Instance;

    private string OpenName => currentScriptName ?? throw new InvalidOperationException("No script is open.");

    public static bool IsScriptDirectoryValid([NotNullWhen(true)] string? path) => Directory.Exists(path);

    public static bool IsScriptFileValid(string? path, [NotNullWhen(true)] string? name) =>
        IsScriptDirectoryValid(path) && name is not null && Utils.IsStringValidFileName(name) && File.Exists(FileOf(path, name));

    /// <summary>Returns an action that starts the work, and shows a toast if the work fails.</summary>
    public static Action WrapError(string? name, Func<Task> action)
    {
        return () => Run().Forget();

        async Task Run()
        {
            try
            {
                await action();
            }
            catch (Exception error)
            {
                LogException(name, error);
            }
        }
    }

    public static Action WrapError(string? name, Action action) => () => Toasts.LogError(name, action);

    public static void LogException(string? name, Exception error) => Toasts.LogError(name, error);

    /// <summary>Returns an action that runs the callback, but first asks if unsaved changes would be lost by that.</summary>
    public Action WarnUnsaved(string name, Action callback) => WrapError(name, async () =>
    {
        const string question = "You have unsaved changes. Do you want to discard them?";
        if (!IsUnsavedChanges() || await Dialogs.WarningYesNoCancelAsync(question) is true) callback();
    });

    public bool IsUnsavedChanges() => scriptEditor is not null && scriptEditor.Text != original;

    /// <summary>If the file can't be read, the previous script stays open under its own name and is never saved over that file.</summary>
    public void OpenGraph(string path, string name)
    {
        var file = FileOf(path, name);

        scriptEditor = new ScriptGraphEditor { Graph = Read(file) };
        original = scriptEditor.Text;
        currentDirectoryPath = path;
        currentScriptName = name;
        SetLabel(Path.GetFullPath(file));
        undoRedoSnapshots.ScriptEditor = scriptEditor;
        Toasts.LogError("Unsaved Changes", ReturnUnsaved);
        graphEditorUi.OpenScript(scriptEditor);
    }

    public void OpenDir(string path)
    {
        SetLabel(null);
        currentDirectoryPath = path;
    }

    /// <summary>The graph stays on the canvas.</summary>
    public void CloseGraph()
    {
        currentScriptName = null;
        SetLabel(null);
    }

    public void SetLabel(string? scriptPath) => toolbar.ShowPath(scriptPath);

    void IView.Build()
    {
        undoRedoSnapshots = SceneObject.AddComponent<UndoRedoSnapshots>();
        this.OnLayer(UiLayer.Race).Holds(
            graphEditorUi = View<GraphEditorUi>().Fill(top: EditorToolbar.Height),
            toolbar = View<ScriptToolbar>());
        toolbar.Serve(graphEditorUi);
        toolbar.openButton.Does(WrapError("Open Script", ChooseScript));
        toolbar.addButton.Does(WarnUnsaved("New Script", WrapError("New Script", NewScript)));
        toolbar.saveButton.Does(WrapError("Save Script", Save));
        toolbar.deleteButton.Does(WrapError("Delete Script", Delete));
        toolbar.exploreButton.Does(WrapError("Explore Script Directory", () => Utils.OpenInExplorer(currentDirectoryPath)));
        toolbar.closeButton.Does(WarnUnsaved("Exit", Exit));
    }

    protected override void Awake() => Application.Terminated += KeepUnsaved;

    protected override void OnDestroy() => Application.Terminated -= KeepUnsaved;

    protected override void OnEnable() => UiNavManager.Disabled = true;

    protected override void OnDisable() => UiNavManager.Disabled = false;

    protected override void Start() => Toasts.LogError("Script Setup", () =>
    {
        // Without a level, the editor opens the folder for scripts that belong to none.
        var (folder, name) = GraphEditorContext ?? new(Directory.CreateDirectory(Context.LooseScriptsFolder).FullName, null);
        if (!IsScriptDirectoryValid(folder)) throw new DirectoryNotFoundException($"Directory [{folder}] does not exist.");
        OpenDir(folder);
        if (IsScriptFileValid(folder, name)) OpenGraph(folder, name);
    });

    private static string FileOf(string path, string name) => Path.Combine(path, name + Ending);

    /// <summary>The file for changes that were still unsaved when the system ended the program.</summary>
    private static string BackupOf(string path, string name) => FileOf(Path.Combine(path, PrefabManipulation.BackupFolder), name);

    private static List<Node> Read(string file)
    {
        // A file that was copied here while the game runs may still have the old format. GraphData_1_4_9 can read both formats.
        var stored = JsonUtils.FromJson<GraphData_1_4_9>(PlainFile.ReadText(file))?.Nodes;
        if (stored is null || stored.Contains(null))
            throw new InvalidDataException($"[{Path.GetFileNameWithoutExtension(file)}] isn't a script.");
        return Serializer.DeserializeGraph(stored.ConvertAll(static node => node!.create()));
    }

    private static void Write(string file, List<NodeData> nodes) =>
        SafeFile.Write(file, JsonUtils.ToJson(new Script { Nodes = nodes, Version = Application.Version })!);

    private static void Exit()
    {
        // Global groups load their scripts again too, because the edited ones may belong to one of them.
        LevelSession.Settings.Level?.ResourceManager?.ScriptProvider.Load();
        foreach (var group in Context.Instance.GlobalBlockSource.Definitions) group.Resource?.ScriptProvider.Load();

        // LoadBuilder would go back to the level that was played last, which may be the menu's.
        LevelLoader.Instance.LoadEditor();
    }

    private void KeepUnsaved()
    {
        if (currentScriptName is { } name && IsUnsavedChanges())
            Write(BackupOf(currentDirectoryPath, name), Serializer.SerializeGraph(scriptEditor!.Graph));
    }

    /// <summary>Brings back changes that were backed up when the system ended the program. They still count as unsaved.</summary>
    private void ReturnUnsaved()
    {
        var backup = BackupOf(currentDirectoryPath, OpenName);
        if (!File.Exists(backup)) return;

        scriptEditor!.Graph = Read(backup);
        File.Move(backup, backup + ".old", overwrite: true);
        const string message = "They were not saved when the program ended. Control+Z undoes them.";
        Toasts.Instance.Left.Show(GoogleIcons.restore, "Your changes are back", message, duration: 6);
    }

    private List<string> ScriptNames() =>
    [
        .. Directory.EnumerateFiles(currentDirectoryPath, "*" + Ending)
            .Select(file => Path.GetFileNameWithoutExtension(file))
            .Order(StringComparer.OrdinalIgnoreCase),
    ];

    private async Task ChooseScript()
    {
        if (await Dialogs.FilterDialog(ScriptNames()) is not { } name) return;
        WarnUnsaved("Open Script", () => OpenGraph(currentDirectoryPath, name))();
    }

    private async Task NewScript()
    {
        if (await Dialogs.TextBuilderAsync(GoogleIcons.edit, "Script Name", "New Script") is not { } typed) return;
        var name = Utils.AlternativeName(ScriptNames(), Utils.CheckFileName(typed));
        Write(FileOf(currentDirectoryPath, name), []);
        OpenGraph(currentDirectoryPath, name);
    }

    private void Save()
    {
        var file = FileOf(currentDirectoryPath, OpenName);
        var nodes = Serializer.SerializeGraph(scriptEditor!.Graph);
        Write(file, nodes);
        original = JsonUtils.ToJson(nodes);
        Toasts.Instance.Left.Show(GoogleIcons.check, "Saved", "Script successfully saved", duration: 2);
    }

    private async Task Delete()
    {
        if (await Dialogs.WarningYesNoCancelAsync($"Are you sure you want to delete [{OpenName}]") is not true) return;
        File.Delete(FileOf(currentDirectoryPath, OpenName));
        CloseGraph();
    }
}

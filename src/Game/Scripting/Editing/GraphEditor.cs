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
    private const string FileExtension = ".json";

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

    private string OpenScriptName => currentScriptName ?? throw new InvalidOperationException("No script is open.");

    public static bool IsScriptDirectoryValid([NotNullWhen(true)] string? path) => Directory.Exists(path);

    public static bool IsScriptFileValid(string? path, [NotNullWhen(true)] string? name) =>
        IsScriptDirectoryValid(path) && name is not null && Utils.IsStringValidFileName(name) && File.Exists(PathOf(path, name));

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
        if (IsUnsavedChanges() && await Dialogs.WarningYesNoCancelAsync(question) is not true) return;
        callback();
    });

    public bool IsUnsavedChanges() => scriptEditor is not null && scriptEditor.Text != original;

    /// <summary>
    /// Opens a script for editing. If the file can't be read, the previous script stays open under its own name and is never saved over
    /// that file.
    /// </summary>
    public void OpenGraph(string path, string name)
    {
        var file = PathOf(path, name);

        scriptEditor = new ScriptGraphEditor { Graph = ReadScript(file) };
        original = scriptEditor.Text;
        currentDirectoryPath = path;
        currentScriptName = name;
        SetLabel(Path.GetFullPath(file));
        undoRedoSnapshots.ScriptEditor = scriptEditor;

        // LogError runs the method. If the backup can't be read, a toast says so, and the script opens without it.
        Toasts.LogError("Unsaved Changes", RestoreUnsavedChanges);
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
        toolbar.ShowButtonsOf(graphEditorUi);
        toolbar.openButton.WhenClicked(WrapError("Open Script", ChooseScript));
        toolbar.addButton.WhenClicked(WarnUnsaved("New Script", WrapError("New Script", NewScript)));
        toolbar.saveButton.WhenClicked(WrapError("Save Script", Save));
        toolbar.deleteButton.WhenClicked(WrapError("Delete Script", Delete));
        toolbar.exploreButton.WhenClicked(WrapError("Explore Script Directory", () => Utils.OpenInExplorer(currentDirectoryPath)));
        toolbar.closeButton.WhenClicked(WarnUnsaved("Exit", Exit));
    }

    protected override void Awake() => Application.Terminated += BackUpUnsavedChanges;

    protected override void OnDestroy() => Application.Terminated -= BackUpUnsavedChanges;

    protected override void OnEnable() => UiNavManager.Disabled = true;

    protected override void OnDisable() => UiNavManager.Disabled = false;

    /// <summary>Opens the folder and script that were asked for. If that fails, a toast says why.</summary>
    protected override void Start() => Toasts.LogError("Script Setup", () =>
    {
        var (folder, name) = GraphEditorContext ?? new(CreateLooseScriptsFolder(), null);
        if (!IsScriptDirectoryValid(folder)) throw new DirectoryNotFoundException($"Directory [{folder}] does not exist.");
        OpenDir(folder);
        if (IsScriptFileValid(folder, name)) OpenGraph(folder, name);
    });

    /// <summary>The folder for scripts that belong to no level.</summary>
    private static string CreateLooseScriptsFolder() => Directory.CreateDirectory(Context.LooseScriptsFolder).FullName;

    private static string PathOf(string folder, string name) => Path.Combine(folder, name + FileExtension);

    /// <summary>The file for changes that were still unsaved when the system ended the program.</summary>
    private static string BackupPathOf(string folder, string name) =>
        PathOf(Path.Combine(folder, PrefabManipulation.BackupFolder), name);

    private static List<Node> ReadScript(string file)
    {
        // A file that was copied here while the game runs may still have the old format. GraphData_1_4_9 can read both formats.
        var stored = JsonUtils.FromJson<GraphData_1_4_9>(PlainFile.ReadText(file))?.Nodes;
        if (stored is null || stored.Contains(null))
            throw new InvalidDataException($"[{Path.GetFileNameWithoutExtension(file)}] isn't a script.");

        var nodes = stored.ConvertAll(static node => node!.create());
        return Serializer.DeserializeGraph(nodes);
    }

    private static void WriteScript(string file, List<NodeData> nodes) =>
        SafeFile.Write(file, JsonUtils.ToJson(new Script { Nodes = nodes, Version = Application.Version })!);

    private static void Exit()
    {
        // Global groups load their scripts again too, because the edited ones may belong to one of them.
        LevelSession.Settings.Level?.ResourceManager?.ScriptProvider.Load();
        foreach (var group in Context.Instance.GlobalBlockSource.Definitions) group.Resource?.ScriptProvider.Load();

        // LoadBuilder would go back to the level that was played last, which may be the menu's.
        LevelLoader.Instance.LoadEditor();
    }

    private void BackUpUnsavedChanges()
    {
        if (currentScriptName is { } name && IsUnsavedChanges())
            WriteScript(BackupPathOf(currentDirectoryPath, name), Serializer.SerializeGraph(scriptEditor!.Graph));
    }

    /// <summary>Brings back changes that were backed up when the system ended the program. They still count as unsaved.</summary>
    private void RestoreUnsavedChanges()
    {
        var backup = BackupPathOf(currentDirectoryPath, OpenScriptName);
        if (!File.Exists(backup)) return;

        scriptEditor!.Graph = ReadScript(backup);
        File.Move(backup, backup + ".old", overwrite: true);
        const string message = "They were not saved when the program ended. Control+Z undoes them.";
        Toasts.Instance.Left.Show(GoogleIcons.restore, "Your changes are back", message, duration: 6);
    }

    private List<string> ScriptNames() =>
    [
        .. Directory.EnumerateFiles(currentDirectoryPath, "*" + FileExtension)
            .Select(file => Path.GetFileNameWithoutExtension(file))
            .Order(StringComparer.OrdinalIgnoreCase),
    ];

    private async Task ChooseScript()
    {
        var name = await Dialogs.FilterDialog(ScriptNames());
        if (name is null) return;

        var openIfNothingIsLost = WarnUnsaved("Open Script", () => OpenGraph(currentDirectoryPath, name));
        openIfNothingIsLost();
    }

    private async Task NewScript()
    {
        var typed = await Dialogs.TextBuilderAsync(GoogleIcons.edit, "Script Name", "New Script");
        if (typed is null) return;

        var name = Utils.AlternativeName(ScriptNames(), Utils.CheckFileName(typed));
        WriteScript(PathOf(currentDirectoryPath, name), []);
        OpenGraph(currentDirectoryPath, name);
    }

    private void Save()
    {
        var file = PathOf(currentDirectoryPath, OpenScriptName);
        var nodes = Serializer.SerializeGraph(scriptEditor!.Graph);
        WriteScript(file, nodes);
        original = JsonUtils.ToJson(nodes);
        Toasts.Instance.Left.Show(GoogleIcons.check, "Saved", "Script successfully saved", duration: 2);
    }

    private async Task Delete()
    {
        var isConfirmed = await Dialogs.WarningYesNoCancelAsync($"Are you sure you want to delete [{OpenScriptName}]") is true;
        if (!isConfirmed) return;

        File.Delete(PathOf(currentDirectoryPath, OpenScriptName));
        CloseGraph();
    }
}

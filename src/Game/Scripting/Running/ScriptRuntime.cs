using System.Runtime.InteropServices;
using Rollendra.Game.Scripting.Nodes;

namespace Rollendra.Game.Scripting;

/// <summary>
/// Runs one script for one block. A trigger starts a path along the run links. Each step of the path is a chunk: first the data nodes on
/// which the step's node depends, computed anew, and then the node itself. An error ends the whole run; the next time the trigger fires,
/// the path starts again.
/// </summary>
public sealed class ScriptRuntime
{
    private const int MaxReports = 3;

    private readonly Node[] graph;
    private readonly Dictionary<Node, Node[]> chunkMap;
    private readonly GraphContext? context;
    private Dictionary<string, int>? failures;
    private FrameStepCounter stepCounter;
    private int nesting;
    private Node? running;

    /// <summary>Throws, with a message for the author, if the graph can't be run. Nothing in the scene changes before the start.</summary>
    public ScriptRuntime(IEnumerable<Node> graph, GraphContext? context)
    {
        this.graph = [.. graph];
        this.context = context;
        foreach (var node in this.graph)
        {
            node.Context = context;
            if (node.Instance is CommonNodeBase common) common.Runtime = this;
            node.Instance.Init();
        }

        ThrowIfRunLinksLoop(this.graph);
        chunkMap = BuildChunkMap(this.graph);

        // One delegate for all nodes, because a level can have very many of them.
        Action<Node> runSidePath = RunSidePath;
        foreach (var node in this.graph)
        {
            if (node.Instance is ITrigger trigger)
                trigger.OnFire += () => RunAndHandleErrors(node, static (runtime, from) => runtime.RunPath(from));
            node.Instance.OnNodeRun += runSidePath;
        }
    }

    /// <summary>Whether the script has exceeded its limits. It then never runs again.</summary>
    public bool IsStopped { get; private set; }

    internal LevelScripts? Level => context?.Level;

    private IEnumerable<Node> Triggers => graph.Where(node => node.Type == NodeType.Trigger);

    /// <summary>Runs the start triggers and then switches all triggers on. After an error, the remaining triggers stay off.</summary>
    public void Start() => RunAndHandleErrors(graph, static (runtime, graph) =>
    {
        foreach (var node in runtime.Triggers) runtime.RunChunk(node);
        foreach (var node in graph) (node.Instance as StartTrigger)?.TriggerStart();
        runtime.SwitchTriggers(on: true);
    });

    public void RunPath(Node node)
    {
        for (var step = node; step is not null; step = step.NextRunNode) RunChunk(step);
    }

    public void RunChunk(Node node) => RunChunk(0, chunkMap[node]);

    /// <summary>Runs a chunk from one of its nodes on. If a node doesn't finish at once, the rest runs when that node is done.</summary>
    public void RunChunk(int index, Node[] chunk)
    {
        for (; index < chunk.Length; index++)
        {
            var node = chunk[index];
            ApplyInput(node);

            // The loop goes on by itself here. Going on through the token would nest one call for each node.
            if (node.Instance is NodeBase immediate)
            {
                immediate.Run();
                continue;
            }

            node.Instance.Run(new NodeRunToken(this, index + 1, chunk));
            return;
        }
    }

    public void ApplyInput(Node node)
    {
        running = node;
        var links = node.Incomming;
        SpendSteps(1 + links.Count);
        for (var i = 0; i < links.Count; i++) links[i].CopyValue();
    }

    /// <summary>
    /// For each node on a path, its chunk: the nodes on which it depends, in the order in which they must run, and itself.
    /// </summary>
    public Dictionary<Node, Node[]> BuildChunkMap(Node[] nodes)
    {
        var chunks = new Dictionary<Node, Node[]>();
        var steps = nodes.Where(node => node.PreviousRunNode is not null);
        var triggers = nodes.Where(node => node.Type == NodeType.Trigger);
        foreach (var key in steps.Concat(triggers))
        {
            var chunk = GraphUtils.Sort([key], Dependencies);

            // Only a node that is both a step and a trigger comes here twice.
            if (!chunks.TryAdd(key, [.. chunk])) throw new ArgumentException($"A run link leads into the trigger [{key.Name}].");

            // Counts as work, because the map itself gets too large if many steps depend on the same long chain.
            SpendSteps(chunk.Sum(node => 1 + node.Incomming.Count));
        }

        return chunks;
    }

    /// <summary>Computes the inputs of the running node again. Nodes that don't finish at once keep their last results.</summary>
    internal void RefreshInputs()
    {
        var node = running!;
        var chunk = chunkMap.GetValueOrDefault(node) ?? [node];
        var dependencies = chunk.AsSpan(..^1);
        foreach (var dependency in dependencies)
        {
            ApplyInput(dependency);
            (dependency.Instance as NodeBase)?.Run();
        }

        ApplyInput(node);
    }

    /// <summary>Counts work. Throws if this script, or all scripts of the level together, have done too much in this frame.</summary>
    internal void SpendSteps(int steps)
    {
        var ownSteps = stepCounter.Add(steps);
        var levelSteps = context?.Level.SpendSteps(steps) ?? ownSteps;
        var isTooMuchForOne = ownSteps > ScriptLimits.MaxScriptStepsPerFrame;
        var isTooMuchTogether = levelSteps > ScriptLimits.MaxLevelStepsPerFrame && ownSteps > ScriptLimits.ModestSteps;
        if (isTooMuchForOne || isTooMuchTogether) ThrowTooManySteps(isTooMuchForOne);
    }

    /// <summary>Continues after a node that didn't finish at once, unless its level has ended in the meantime.</summary>
    internal void Resume(NodeRunToken token)
    {
        if (context?.Level is { IsAlive: false }) return;
        RunAndHandleErrors(token, static (runtime, token) => runtime.RunChunk(token.Index, token.GraphChunk));
    }

    /// <summary>Tells the author about an error, but only the first few times for a node, which may fail in every frame.</summary>
    internal void Report(Exception error, Node? node)
    {
        var name = node?.Name ?? "";
        failures ??= [];
        failures[name] = failures.GetValueOrDefault(name) + 1;
        if (failures[name] <= MaxReports) TellAuthor($"failed at [{name}]: {error.Message}");
    }

    /// <summary>Tells the author that the running node can't do its work this time. Its path goes on.</summary>
    internal void Warn(string message)
    {
        SpendSteps(ScriptLimits.HeavyWorkSteps);
        Report(new ArgumentException(message), running);
    }

    private static void ThrowTooManySteps(bool isTooMuchForOne) => throw new ScriptLimitException(isTooMuchForOne
        ? $"It takes more than {ScriptLimits.MaxScriptStepsPerFrame} steps in one frame."
        : $"The level's scripts together take more than {ScriptLimits.MaxLevelStepsPerFrame} steps in one frame.");

    /// <summary>Everything that runs the script from outside goes through here. The outermost of nested calls handles errors.</summary>
    /// <param name="argument">Passed on to the action, so that it needs no closure.</param>
    private void RunAndHandleErrors<T>(T argument, Action<ScriptRuntime, T> run)
    {
        if (IsStopped) return;
        var nestingBefore = nesting++;
        var isOutermost = nestingBefore == 0;
        try
        {
            run(this, argument);
        }
        catch (ScriptLimitException error) when (isOutermost)
        {
            Stop(error.Message);
        }
        catch (Exception error) when (isOutermost)
        {
            Level?.SpendSteps(ScriptLimits.HeavyWorkSteps);
            Report(error, running);
        }
        finally
        {
            nesting = nestingBefore;
        }
    }

    private void RunSidePath(Node start)
    {
        if (++nesting > ScriptLimits.MaxNesting)
            throw new ScriptLimitException($"Its branches and loops are nested more than {ScriptLimits.MaxNesting} deep.");

        // Not restored after an error: the report of that error needs to know which node was running.
        var caller = running;
        RunPath(start);
        running = caller;
        nesting--;
    }

    private void Stop(string reason)
    {
        IsStopped = true;
        SwitchTriggers(on: false);
        TellAuthor($"was stopped at [{running?.Name}]: {reason}");
    }

    /// <param name="whatHappened">Continues a sentence that begins with the script's name.</param>
    private void TellAuthor(string whatHappened)
    {
        if (context is null) EngineLog.Error($"A script {whatHappened}");
        else context.TellAuthor(whatHappened);
    }

    private void SwitchTriggers(bool on)
    {
        foreach (var node in Triggers) ((ITrigger)node.Instance).Enabled = on;
    }

    /// <summary>The nodes to compute before a node. Those on a run path aren't among them: their last outputs are used.</summary>
    private static IEnumerable<Node> Dependencies(Node node) =>
        node.Incomming.Select(link => link.FromNode).Where(source => source.PreviousRunNode is null);

    private static void ThrowIfRunLinksLoop(Node[] nodes)
    {
        try
        {
            // The order isn't needed, but sorting fails if there is a loop.
            GraphUtils.Sort(nodes, node => node.RunTargets);
        }
        catch (ArgumentException)
        {
            throw new ArgumentException("Loops are illegal");
        }
    }
}

/*
 * Feeds hostile cases to a worker process and tallies what goes wrong. Supervise starts the worker
 * with the caller's words plus skip and yard; Work builds the same list of cases there, passes
 * over those already begun and plays the rest. The worker reports through its standard output,
 * where a prefix marks a line as the start of a case, a fault or its figures, and through its exit
 * code. Zero means that the list is finished, while another code usually leads to a new worker
 * that goes on with the next case.
 */
using System.Diagnostics;
using System.Text.Json;
using Rollendra.Engine.App;
using Rollendra.Game.Tests.Limits;

namespace Rollendra.Bench;

/// <summary>
/// Plays malicious levels, scripts and replays in a second process, which is started again whenever a case has ended it.
/// </summary>
internal static class HostileRun
{
    /// <summary>
    /// Serves as the default and as help text. Each name needs an arm in Cases, which throws for a
    /// name it doesn't know.
    /// </summary>
    private const string Sets =
        "table,shipped,deliveries,crowds,throngs,extremes,levels,scripts,replays,showcase,models,packages,old,workshop,yards,authors";
    private const string Usage = $"hostile [sets={Sets}] [seeds=1000] [only=WORDS] "
        + "[part=1/1 (2/3: the second of three runs that share the cases)] [from=0] [drawn=1 (10: each tenth case)] [tell=all]";
    /// <summary>
    /// Supervise sorts the worker's output by these three prefixes and drops lines that have none
    /// of them.
    /// </summary>
    private const string Begins = "> ";
    private const string Fault = "FAULT ";
    private const string Figures = "= ";

    private static string Campaigns => Path.Combine(Application.AssetsFolder, "Campaigns");

    public static int Supervise(string[] words)
    {
        if (words.Any(word => !word.Contains('=')))
        {
            Console.WriteLine(Usage);
            return 1;
        }

        var played = 0;
        var faults = 0;
        var judged = new List<(string Name, CaseFigures Figures)>();
        for (var ended = false; !ended;)
        {
            var yard = Directory.CreateTempSubdirectory("rollendra-hostile");
            using var worker = StartWorker([.. words, $"skip={played}", $"yard={yard.FullName}"]);
            var name = "";
            var lastWords = new Queue<string>();
            worker.ErrorDataReceived += (_, line) => Keep(lastWords, line.Data);
            // The error stream is read by events while the loop below reads the output. If nobody
            // emptied it, a worker with much to say would block on the full pipe.
            worker.BeginErrorReadLine();
            while (worker.StandardOutput.ReadLine() is { } line)
            {
                // A case counts as played when it begins, so that one that kills the worker isn't
                // tried again. If the third case crashes, played is 3 and the next worker starts
                // with the fourth.
                if (line.StartsWith(Begins, StringComparison.Ordinal)) (name, played) = (line[Begins.Length..], played + 1);
                else if (line.StartsWith(Fault, StringComparison.Ordinal)) Report(name, line[Fault.Length..]);
                else if (line.StartsWith(Figures, StringComparison.Ordinal)) Note(name, line[Figures.Length..]);
            }

            // This also waits for the error events to finish, so lastWords is complete before it
            // is joined below. The worker must be gone before its yard is deleted.
            worker.WaitForExit();
            yard.Delete(recursive: true);
            // Work returns BrokenOff after it has written the fault itself, so reporting it here
            // would count it twice.
            if (worker.ExitCode is not (0 or Referee.BrokenOff))
                Report(name, $"crash ({worker.ExitCode}): {string.Join(" | ", lastWords)}");
            // A worker that ended before it announced a case would get the same skip again and
            // could end the same way for ever, so the loop stops.
            ended = worker.ExitCode == 0 || name == "";
        }

        Console.WriteLine($"{played} cases, {faults} faults");
        // MaxBy throws on an empty list of tuples, and the list is empty if, for example, only
        // searches were played.
        if (judged.Count > 0) Console.WriteLine($"longest frame: {judged.MaxBy(entry => entry.Figures.LongestFrame)}");
        if (judged.Count > 0) Console.WriteLine($"most memory: {judged.MaxBy(entry => entry.Figures.Megabytes)}");
        return faults == 0 ? 0 : 1;

        void Note(string name, string text)
        {
            var figures = JsonSerializer.Deserialize<CaseFigures>(text)!;
            judged.Add((name, figures));
            if (figures.IsNearALimit || words.Contains("tell=all")) Console.WriteLine($"{name}: {figures}");
        }

        void Report(string name, string fault)
        {
            faults++;
            Console.WriteLine($"{Fault}{name}: {fault}");
        }
    }

    public static int Work(string[] words)
    {
        // Each word needs an equals sign and a key of its own, because ToDictionary throws on a
        // repeated key.
        var options = words.Select(word => word.Split('=', 2)).ToDictionary(pair => pair[0], pair => pair[1]);
        using var referee = new Referee(options["yard"], fault => Console.WriteLine(Fault + fault));
        // The first number counts from one: part=2/3 keeps the filtered cases whose index % 3 is
        // 1, which are 1, 4, 7 and so on.
        var part = Array.ConvertAll(options.GetValueOrDefault("part", "1/1").Split('/'), int.Parse);
        var cases = options.GetValueOrDefault("sets", Sets).Split(',')
            .SelectMany(set => Cases(set, Number("seeds", 1000)))
            .Where(hostileCase => options.GetValueOrDefault("only", "").Split(',').Any(hostileCase.Name.Contains))
            .Where((_, index) => index % part[1] == part[0] - 1);
        // The index is given before the skipping, so a restart doesn't change which cases are
        // drawn. Both from and skip count within the chosen part.
        foreach (var (index, hostileCase) in cases.Index().Skip(Number("from", 0) + Number("skip", 0)))
        {
            Console.WriteLine(Begins + hostileCase.Name);
            if (hostileCase.Search is { } search)
            {
                if (!Finds(search)) continue;
                return Referee.BrokenOff;
            }

            Console.WriteLine(Figures + JsonSerializer.Serialize(referee.Judge(hostileCase, drawn: index % Number("drawn", 1) == 0)));
        }

        return 0;

        int Number(string name, int usual) => options.TryGetValue(name, out var text) ? int.Parse(text) : usual;
    }

    /// <summary>
    /// Returns whether the search found a fault. The process is then started again, because the aborted game may have left anything behind.
    /// </summary>
    private static bool Finds(Func<string?> search)
    {
        string? fault;
        try
        {
            fault = search();
        }
        catch (Exception error)
        {
            fault = error.ToString();
        }

        // The fault must fit on one line, because Supervise reads line by line and would drop the
        // rest of a stack trace.
        if (fault is not null) Console.WriteLine(Fault + fault.ReplaceLineEndings(" | "));
        return fault is not null;
    }

    /// <summary>
    /// The same words must give the same order in each worker, because skip counts by position.
    /// That is why the shipped levels are sorted.
    /// </summary>
    private static IEnumerable<HostileCase> Cases(string set, int seeds) => set switch
    {
        "table" => HostileLevels.All.Select(row => HostileCase.Of(row.Key, row.Value))
            .Prepend(HostileCase.Of("honest, all moving", () => HostileLevels.LargeHarmlessLevel(areMoving: true)) with { IsHonest = true })
            .Prepend(HostileCase.Of("honest", () => HostileLevels.LargeHarmlessLevel()) with { IsHonest = true })
            .Append(HeavyCampaign.Case),
        "shipped" => Directory.GetFiles(Campaigns, "level.json", SearchOption.AllDirectories).Order(StringComparer.Ordinal)
            .Select(file => Path.GetRelativePath(Campaigns, Path.GetDirectoryName(file)!).Replace('\\', '/'))
            .Select(level => new HostileCase(level, _ => ["--level", level], IsHonest: true)),
        "deliveries" => Deliveries.All(),
        "showcase" => Enumerable.Range(0, seeds).Select(Mutations.OfShowcase),
        "models" => Enumerable.Range(0, seeds).Select(Mutations.OfModel),
        "packages" => Enumerable.Range(0, seeds).Select(Mutations.OfPackage),
        "old" => Enumerable.Range(0, seeds).Select(Mutations.OfOldData),
        "workshop" => Enumerable.Range(0, seeds).Select(WorkshopVisit.Of),
        "crowds" => Extremes.Crowds().Concat(Extremes.Stacks()),
        "throngs" => Extremes.Throngs(),
        "extremes" => Extremes.All(),
        "levels" => Enumerable.Range(0, seeds).Select(Mutations.OfLevel),
        "scripts" => Enumerable.Range(0, seeds).Select(Mutations.OfScript),
        "replays" => Enumerable.Range(0, seeds).Select(Mutations.OfReplay),
        "yards" => Enumerable.Range(0, seeds).Select(seed => HostileCase.Random($"yard {seed}", () => new RandomYard(seed).Play())),
        "authors" => Enumerable.Range(0, seeds).Select(seed => HostileCase.Random($"author {seed}", () => RandomAuthor.EditAndCheck(seed))),
        _ => throw new ArgumentException(Usage),
    };

    private static Process StartWorker(string[] words)
    {
        var start = new ProcessStartInfo("dotnet", [typeof(HostileRun).Assembly.Location, "hostile-worker", .. words])
        {
            RedirectStandardOutput = true,
            RedirectStandardError = true,
        };

        // Twice the memory that a case may use. Without this limit, a case that takes all it can get would bring down the machine.
        start.Environment["DOTNET_GCHeapHardLimit"] = (2 * Referee.MaxMemory).ToString("X");
        // SDL's dummy driver lets the worker run without a sound device.
        start.Environment["SDL_AUDIO_DRIVER"] = "dummy";
        return Process.Start(start)!;
    }

    private static void Keep(Queue<string> lines, string? line)
    {
        // Null marks the end of the stream. Of the other lines, the last eight are kept for the
        // crash report.
        if (line is null) return;
        lines.Enqueue(line.Trim());
        if (lines.Count > 8) lines.Dequeue();
    }
}
